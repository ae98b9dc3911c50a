// Things that are moved, sized or drawn are pulled to the nearest guide, else to the grid.
#pragma once

#include "drawing/view/drag.h"

namespace fv {

struct Snapped {
  Point point;
  bool x = false;  // whether something attracted it, across and down
  bool y = false;
};
// A frame that is being changed does not attract itself.
Snapped SnapPointToGuides(Point point, FramePageId without = NoFramePage);

// A rectangle that is moved, pulled by each of its sides.
Rect snapRectToGuides(const Rect& rect, FreeAxes axes = FreeAxes::Both, FramePageId without = NoFramePage);
// The object that is moved, likewise; the value tells where it is to go.
void snapDraggedObject(DragParams& value, FreeAxes axes = FreeAxes::Both);

}  // namespace fv
