// A dialog about something on the page.
#pragma once

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// Into a corner of the page view where it hides nothing of that place, as soon as the dialog is shown.
void moveBeside(const Dialog& dialog, const Rect& place);

}  // namespace fv
