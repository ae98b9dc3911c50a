// Bars on the screen: made, placed, shown.
#pragma once

#include "bars/bar.h"
#include "bars/item_layout.h"
#include "platform/desktop/windows/window.h"

namespace fv {

void createBars(const Window& window, BarOwner owner = BarOwner::Main);
void destroyBars(BarOwner owner = BarOwner::Main);

// Takes its place among the others and gets a number and, without a title, one of those for new bars.
void addBar(const BarRef& bar);
void destroyBar(const BarRef& bar);

void showBar(Bar& bar, bool shown);
void showPropertyPage(Bar& bar, int page);  // sliders, values, or size and position
// By its number, as menus and the list of bars do.
void ToggleBar(int id);
// While a story is written its window is the only one that can be used.
BarOwner ownerInUse();
void relayoutBars(BarOwner owner);  // with all that stands around them

// The main window is laid out once, at the end of many changes.
class LayoutPause {
 public:
  LayoutPause() { bars().layoutWaits = true; }
  ~LayoutPause();
  LayoutPause(const LayoutPause&) = delete;
  LayoutPause& operator=(const LayoutPause&) = delete;
};

// On its dock or, for a bar that floats, on the screen.
void placeBar(Bar& bar, const Rect& place);
void placeItems(Bar& bar);
struct PlacedLayout {
  BarLayout layout;
  Point origin;  // on the canvas
};
PlacedLayout placedLayout(const Bar& bar);
bool standsAsLaidOut(const Bar& bar);  // false: its items need other places, since their texts are longer or shorter

}  // namespace fv
