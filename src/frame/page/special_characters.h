// Letters that no keyboard has: the commands of their menu, and their keys.
#pragma once

#include "platform/desktop/windows/events.h"

namespace fv {

void InsertSpecialCharacter(int command);          // into the text that is edited
bool typeSpecialCharacter(const KeyEvent& event);  // false: no such key

}  // namespace fv
