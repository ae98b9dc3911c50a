// What a user does with the controls of an open dialog, at once and through the same events as the mouse and the keys.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// The one in front that nobody waits for, such as a window with progress.
Dialog activeDialog();

// Does nothing to a control that is hidden, disabled or not there; false then.
bool clickItem(const Dialog& dialog, int id);
bool doubleClickEntry(const Dialog& dialog, int id, int entry);
bool typeInto(const Dialog& dialog, int id, std::string_view text);  // in place of what stands there
bool chooseEntry(const Dialog& dialog, int id, int entry);           // of a list, combo or tab control
bool pressArrow(const Dialog& dialog, int id, int steps);            // of the field with that number
void pressEnter(const Dialog& dialog);
void pressEscape(const Dialog& dialog);

// What can't be seen as it should: texts that are cut off, controls over each other or beyond the window. A sentence
// each.
std::vector<std::string> layoutFaults(const Dialog& dialog);

}  // namespace fv
