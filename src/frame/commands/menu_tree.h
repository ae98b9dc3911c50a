// The menu bar and the pop-up menus, made from resources/menus.txt as they are to read now.
#pragma once

#include "frame/commands/selection_menus.h"
#include "platform/desktop/windows/events.h"
#include "platform/desktop/windows/menu.h"

namespace fv {

enum class MenuId : int {
  Bar = 0,
  InsertObject = 13,
  ImportPicture = 14,
  FileInPlace = 15,
  PageInPlace = 16,
  MasterObjects = 32,
  Portfolio = 33,
  Toolbars = 34,
  Object = 35,
};
MenuItems menuItems(MenuId menu, const MenuFacts& facts);

void BuildMenuBar(MenuBar& menus);
// One menu of the bar, before it is seen.
void PrepareMenu(MenuBar& menus, int index);

// Items know what they change, since the same command stands in several menus: the number of an item is that of the
// command and the kind of object together.
int itemNumber(int command, ObjectKindCode target);
void runMenuItem(int item);
void showItemPrompt(int item);

// The command of a shortcut, with its item brought up to date, since nobody opened the menu.
int findShortcut(const KeyEvent& key);

int menuLevel();  // 1 introductory, 2 publisher, 3 professional
void SetMenuLevel(int level);

}  // namespace fv
