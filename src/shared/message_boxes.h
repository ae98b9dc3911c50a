// Boxes that tell or ask the user something. Without an owner they stand over the active window or the main window,
// without a caption they carry the program's name.
#pragma once

#include <string_view>

#include "platform/desktop/dialogs/message_box.h"
#include "platform/desktop/windows/window.h"

namespace fv {

enum class StringId : int;

// The type is a sum of BoxType: buttons, sign and default button.
BoxAnswer ShowMessageBox(std::string_view text, unsigned type, std::string_view caption = {}, const Window& owner = {});

// The second text stands behind a blank line.
BoxAnswer ShowMessageId(StringId text, unsigned type, StringId second = {}, const Window& owner = {});

// Words on a button of the next box, and of that one only.
void SetMessageButtonText(BoxAnswer button, StringId text);

}  // namespace fv
