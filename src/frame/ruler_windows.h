// The two rulers at the edges of the page view: new guides come from them, and their zero point is moved where they
// meet.
#pragma once

#include "platform/desktop/canvas.h"

namespace fv {

void createRulers(const Canvas& pageView);
void placeRulers();

}  // namespace fv
