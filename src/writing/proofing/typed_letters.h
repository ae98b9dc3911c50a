// What the user types in a dialog to have it in the text.
#pragma once

#include <optional>
#include <string>

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// In letters of stories. None when these can't hold all of it: the user is told, and the field shows what would be
// left, so that no word gives way to nothing.
std::optional<std::string> lettersToPutIn(const Dialog& dialog, int field);

}  // namespace fv
