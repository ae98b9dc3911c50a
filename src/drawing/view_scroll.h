// Which part of the pasteboard is shown.
#pragma once

#include <optional>

#include "model/types.h"

namespace fv {

Point onPasteboard(Point point);  // or the nearest place on it

// Whether the view moved.
bool ScrollViewBy(int pixelsX, int pixelsY);
bool ScrollViewTo(Point origin);
// From the event of a scroll bar: the new left or top edge in document units.
void scrollBarMoved(bool horizontal, int position);
void UpdateScrollBars();
// Scroll bars, rulers and whoever else shows a part of the view follow it.
void viewMoved();

// Until the frame lies in the visible area; with flag 2 the whole of it where it fits.
void scrollToFrame(FramePageId page, int flags);

struct AutoScrollFlags {
  enum {
    NotAcross = 1,  // with AtPointer these two name the axes that are asked for
    NotDown = 2,
    ClientPoint = 0x10,
    AtPointer = 0x20,
    DocumentPoint = 0x40,
  };
};
// When the point, or the foot of the line of text that begins there, lies outside the view. Goes on by itself while a
// button is held.
bool AutoScrollPageView(std::optional<Point> point, int flags, int lineHeight = 0);

}  // namespace fv
