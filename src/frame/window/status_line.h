// What the status line says: a hint, or how far long work has come.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace fv {

// What the doors by number in shared/program_hub lead to.
void showStatusPrompt(int code, int argument, std::string_view text);
void showStatusProgress(bool shown, int position);

const std::string& statusPrompt();       // as it is shown
std::optional<double> statusProgress();  // 0 to 1 while long work tells how far it has come
bool IsStatusLineBusy();                 // with a prompt that the pointer must not replace

enum class ItemText { Caption = 1, Tooltip = 2, Description = 3 };
std::string GetBarItemText(int item, ItemText kind);

void refreshIdlePrompt();  // after a change of what it speaks of

}  // namespace fv
