// The doors by number to commands, dialogs and hints, which stand in later folders. The program fills the slots when it
// starts; without it a door does nothing and gives 0.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/windows/window.h"
#include "shared/hook.h"

namespace fv {

enum class CommandId : int;
enum class DialogId : int;

struct ProgramHub {
  Hook<std::intptr_t(int command)> dispatchMenuCommand;

  Hook<void(int dialog)> getDialogDescriptor;
  Hook<int(Window owner, int dialog)> runModalDialog;
  Hook<Dialog(Window owner, int dialog)> createModelessDialog;
  Hook<int(int sheet, int startPage)> runPropertySheet;

  Hook<void(int code, int argument, std::string_view text)> setStatusPrompt;
  Hook<void(bool shown, int position)> setStatusProgressBar;  // position: 0 to 10000

  Hook<int(int hint, int mode)> showHintDialog;
  Hook<void(int mode, int entry)> showPageHint;
  Hook<void()> updateCursorShape;
};

ProgramHub& programHub();

std::intptr_t DispatchMenuCommand(int command);
std::intptr_t DispatchMenuCommand(CommandId command);

void GetDialogDescriptor(int dialog);
int RunModalDialog(const Window& owner, int dialog);  // the value that it was closed with; -1: no such dialog
int RunModalDialog(const Window& owner, DialogId dialog);
Dialog CreateModelessDialog(const Window& owner, int dialog);
int RunPropertySheet(int sheet, int startPage);

// The code is a command, whose prompt is shown, or one of these.
enum StatusPrompt : int {
  IdlePrompt = -2,
  DragPrompt = -4,
  RulerPrompt = -5,
  FontPrompt = -6,
  BarPrompt = -7,
  EmbeddedPrompt = -8,
  BarItemPrompt = -9,
};
void SetStatusPrompt(int code, int argument = 0, std::string_view text = {});
void SetStatusProgressBar(bool shown, int position);

int ShowHintDialog(int hint, int mode = 0);  // mode 1: the tip of the day
void ShowPageHint(int mode, int entry);
void UpdateCursorShape();

}  // namespace fv
