// The last line of the browser: which picture is selected, what a command does, how far long work has come.
#pragma once

#include <string_view>

#include "platform/desktop/windows/canvas.h"

namespace fv::companions {

Canvas createStatusLine(const Canvas& parent);
void showSelection();
void showPrompt(std::string_view text);  // in place of the selection; nothing gives it back

}  // namespace fv::companions
