// Dialogs by number, from the texts in resources/dialogs/.
#pragma once

#include "platform/desktop/dialogs/dialog_description.h"

namespace fv {

// Nothing in it when there is no such dialog.
DialogDescription describeDialog(int dialog);

}  // namespace fv
