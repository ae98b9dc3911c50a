// Which part of the pasteboard is shown.
#pragma once

#include <optional>

#include "model/types.h"

namespace fv {

// Whether the view moved.
bool ScrollViewBy(int pixelsX, int pixelsY);
bool ScrollViewTo(Point origin);
void UpdateScrollBars();
void scrollBarMoved(bool horizontal, int position);  // the new left or top edge in document units

// Until the frame lies in the visible area; with flag 2 the whole of it where it fits.
void scrollToFrame(FramePageId page, int flags);

struct AutoScrollFlags {
  enum {
    NotAcross = 1,  // with AtPointer these two name the axes that are asked for
    NotDown = 2,
    ClientPoint = 0x10,
    AtPointer = 0x20,
    DocumentPoint = 0x40,
    KeepTextLine = 0x80,
  };
};
bool AutoScrollPageView(std::optional<Point> point, int flags);

}  // namespace fv
