// The line at the bottom of the main window: zoom and page, a hint or how far long work has come, frame and object.
#pragma once

#include <string>
#include <string_view>

#include "platform/desktop/canvas.h"

namespace fv {

// What the doors by number in shared/program_hub lead to.
void showStatusPrompt(int code, int argument, std::string_view text);
void showStatusProgress(bool shown, int position);

const std::string& statusPrompt();  // as it is shown
bool IsStatusLineBusy();            // with a prompt that the pointer must not replace

enum class ItemText { Caption = 1, Tooltip = 2, Description = 3 };
std::string GetBarItemText(int item, ItemText kind);

void createStatusLine(const Canvas& parent);
void placeStatusLine(Rect& free);  // at the lower edge of what is free
void refreshStatusLine();

}  // namespace fv
