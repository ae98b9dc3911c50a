// Dialogs by number: their descriptions made into windows, which the registered handlers serve.
#pragma once

#include "platform/desktop/dialog.h"

namespace fv {

struct ProgramHub;

// Nothing in it when there is no such dialog.
DialogDescription describeDialog(int dialog);

// Behind RunModalDialog, CreateModelessDialog and RunPropertySheet.
void connectDialogs(ProgramHub& hub);

}  // namespace fv
