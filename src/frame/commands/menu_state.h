// What the items of the menus say and which carry a tick, from the state of the program.
#pragma once

#include <string>

#include "model/objects/objects.h"

namespace fv {

// With its shortcut behind a tab. Empty: there is nothing to choose now, and the item is left out.
std::string commandText(int command, ObjectKindCode target);

// The target is the kind of object whose color, shade or style the item shows.
bool isCommandChecked(int command, ObjectKindCode target);

// Where the style menus and their commands find the styles: the first item stands for none.
std::string styleOfMenu(int command, ObjectKindCode target);

}  // namespace fv
