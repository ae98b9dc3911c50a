// What the mouse and the keys do with the pictures on show, and the way out of the gallery for a picture.
#pragma once

#include "platform/desktop/windows/canvas.h"

namespace fv::companions {

void connectSelection(CanvasHandlers& handlers);

bool copyPicture();  // false: its file cannot be had
void cutPicture();

}  // namespace fv::companions
