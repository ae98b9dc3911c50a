// Things that are moved, sized or drawn are pulled to the nearest guide, else to the grid.
#pragma once

#include "model/types.h"

namespace fv {

struct Snapped {
  Point point;
  bool x = false;  // whether something attracted it, across and down
  bool y = false;
};
// A frame that is being changed does not attract itself.
Snapped SnapPointToGuides(Point point, FramePageId without = NoFramePage);

// A rectangle that is moved, pulled by each of its sides. The constraint is that of the tool state: 1 it stays at its
// height, 2 it goes down and up only.
Rect snapRectToGuides(const Rect& rect, int axisConstraint = 3, FramePageId without = NoFramePage);

// A moved object is pulled by each of its sides, anything else by the value alone. Whether it was moved.
bool snapDraggedObject(DragParams& value);

}  // namespace fv
