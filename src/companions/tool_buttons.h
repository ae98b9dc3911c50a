// The buttons above the pictures.
#pragma once

#include "platform/desktop/windows/canvas.h"

namespace fv::companions {

Canvas createToolButtons(const Canvas& parent);
int toolBarHeight();

}  // namespace fv::companions
