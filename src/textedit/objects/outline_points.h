// Text keeps to the outline of an object. While the object is selected its outline is changed by hand: points are
// dragged, added on the line between two others, and deleted.
#pragma once

namespace fv {

// A press at the current point. False: it hit no outline of the selected object.
bool pressOnOutline();
bool isOnOutline();  // whether a press would

// The point that was pressed last. False: there is none.
bool deleteOutlinePoint();

}  // namespace fv
