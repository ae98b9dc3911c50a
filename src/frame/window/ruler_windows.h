// The two rulers at the edges of the page view: new guides come from them, and their zero point is moved where they
// meet.
#pragma once

#include "platform/desktop/windows/canvas.h"

namespace fv {

void createRulers(const Canvas& pageView);
void placeRulers();

// The zero point goes to the selected object's corner; from there, and without one, back to the page's. Shift keeps it.
void resetRulerOrigin();

}  // namespace fv
