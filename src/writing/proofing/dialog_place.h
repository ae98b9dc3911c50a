// A dialog that shows what it found in the story editor stands at the lower edge of that window, and the text above it.
#pragma once

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

void placeBelowText(const Dialog& dialog);  // while it opens
void uncoverText();                         // when it has closed

}  // namespace fv
