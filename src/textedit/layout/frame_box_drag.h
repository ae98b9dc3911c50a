// A frame is moved or sized by the mouse or by keys; an outline with its columns shows where it will be.
#pragma once

#include "textedit/drags/object_drag.h"

namespace fv {

// Of the selected frame, moved or sized. A copy that the step has made goes when it is left in its place.
bool BeginPageBoxDrag(const Transform& transform, EditStep step, const DragHand& hand = {});

}  // namespace fv
