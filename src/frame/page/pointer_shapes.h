// The shape of the mouse pointer says what a press would do.
#pragma once

#include "platform/desktop/windows/canvas.h"
#include "platform/desktop/windows/pointer.h"

namespace fv {

// At the current point, while nothing is dragged.
PointerShape pointerShapeHere();

// The door of the same name in shared/program_hub leads here.
void showPointerShape();

}  // namespace fv
