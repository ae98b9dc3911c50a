// A frame is moved or sized by the mouse or by keys; an outline with its columns shows where it will be.
#pragma once

namespace fv {

// Of the selected frame, by command 6154 or 6155. The undo step is recorded already.
bool BeginPageBoxDrag(int command);

}  // namespace fv
