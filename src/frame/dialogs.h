// Dialogs by number, made into windows that the registered handlers serve.
#pragma once

namespace fv {

struct ProgramHub;

// Behind RunModalDialog, CreateModelessDialog and RunPropertySheet.
void connectDialogs(ProgramHub& hub);

}  // namespace fv
