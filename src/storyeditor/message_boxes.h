// Boxes that say which program they belong to.
#pragma once

#include "platform/desktop/windows/window.h"
#include "shared/message_boxes.h"

namespace fv::storyeditor {

BoxAnswer showMessage(StringId text, unsigned type, const Window& owner);

}  // namespace fv::storyeditor
