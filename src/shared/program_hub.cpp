#include "shared/program_hub.h"

#include "shared/number_of.h"
#include "shared/session.h"

namespace fv {

ProgramHub& programHub() { return session().part<ProgramHub>(); }

std::intptr_t DispatchMenuCommand(int command) { return programHub().dispatchMenuCommand(command); }

std::intptr_t DispatchMenuCommand(CommandId command) { return DispatchMenuCommand(numberOf(command)); }

void GetDialogDescriptor(int dialog) { programHub().getDialogDescriptor(dialog); }

int RunModalDialog(const Window& owner, int dialog) { return programHub().runModalDialog(owner, dialog); }

int RunModalDialog(const Window& owner, DialogId dialog) { return RunModalDialog(owner, numberOf(dialog)); }

Dialog CreateModelessDialog(const Window& owner, int dialog) {
  return programHub().createModelessDialog(owner, dialog);
}

int RunPropertySheet(int sheet, int startPage) { return programHub().runPropertySheet(sheet, startPage); }

void SetStatusPrompt(int code, int argument, std::string_view text) {
  programHub().setStatusPrompt(code, argument, text);
}

void SetStatusProgressBar(bool shown, int position) { programHub().setStatusProgressBar(shown, position); }

int ShowHintDialog(int hint, int mode) { return programHub().showHintDialog(hint, mode); }

void ShowPageHint(int mode, int entry) { programHub().showPageHint(mode, entry); }

void UpdateCursorShape() { programHub().updateCursorShape(); }

}  // namespace fv
