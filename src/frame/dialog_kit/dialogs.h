// Dialogs by number, made into windows that the registered handlers serve.
#pragma once

#include <string_view>

#include "platform/desktop/windows/window.h"

namespace fv {

struct ProgramHub;

// Of a command, dialog or wizard that nobody serves. The name may be the text of a menu item.
void sayNotAvailable(std::string_view name, const Window& owner = {});

// Behind RunModalDialog, CreateModelessDialog and RunPropertySheet.
void connectDialogs(ProgramHub& hub);

}  // namespace fv
