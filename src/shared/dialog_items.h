// What dialogs ask of their items beyond one call to the control: dialog.item(id) reads and writes everything else.
#pragma once

#include <optional>
#include <string_view>

#include "platform/desktop/dialogs/dialog.h"

namespace fv {

enum class StringId : int;

// None when the text isn't a whole number; blanks around it don't matter.
std::optional<int> DlgGetItemInt(const Dialog& dialog, int id);
void DlgSetItemInt(const Dialog& dialog, int id, int value);

void DlgShowItem(const Dialog& dialog, int id, bool shown);  // and enables it, or neither
void DlgSelectEditText(const Dialog& dialog, int id);        // takes the focus to it
// Says what is wrong with a field and leads back to it. Always false.
bool refuseField(const Dialog& dialog, int id, StringId reason);

// Letter by letter, as find() isn't; -1: none.
int FindListText(const Control& list, std::string_view text);

}  // namespace fv
