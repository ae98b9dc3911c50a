// Rows of bars along the four sides of a window.
#pragma once

#include <array>

#include "bars/bar.h"
#include "platform/desktop/windows/window.h"

namespace fv {

struct DockRow {
  struct Place {
    BarRef bar;
    int from = 0, to = 0;  // along the dock
  };
  std::vector<Place> bars;
  int from = 0, to = 0;  // across it
};
struct DockPlan {
  std::vector<DockRow> rows;
  int depth = 0;  // of all rows
};
// Nothing changes. Rows that are too long for the dock go on in the next one.
DockPlan planDock(BarOwner owner, DockSide side, int length);

bool fillsRow(const Bar& bar, DockSide side);  // stands there alone

// The bar's place in the order of all, by a point in the dock from its beginning: among those of a row, or in a new row
// between two. Where the bar stood, the others keep their rows.
void takeFromDock(const BarRef& bar);
void putIntoDock(const BarRef& bar, DockSide side, Point place, int length);

struct WindowPlan {
  struct Side {
    Rect strip;  // in the window
    DockPlan dock;
  };
  std::array<Side, 4> sides;           // top, bottom, left, right
  Rect free;                           // for the page view, or the text
  Rect placeOf(const Bar& bar) const;  // in the window; empty for one that is not docked
};
WindowPlan planWindow(BarOwner owner, const Rect& area);

// The strips on which docked bars stand, one for each side.
void createDocks(BarOwner owner, const Window& window);
void destroyDocks(BarOwner owner);
Canvas dockArea(BarOwner owner, DockSide side);

// Takes what the bars need off the window's area.
void layOutBars(Rect& free, BarOwner owner = BarOwner::Main);

// As the last layout left it.
struct BarArea {
  Rect whole, free;
};
BarArea barArea(BarOwner owner);

}  // namespace fv
