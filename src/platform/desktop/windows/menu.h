// Menus as a tree of plain items, and the bar and pop-ups that show it. The program changes the tree; what is on the
// screen follows when a menu opens.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/surface.h"

class QMenuBar;
class QWidget;

namespace fv {

class Window;

// Paints the part of an item that its text would take; the color is that of the letters in this state.
using MenuFace = std::function<void(Surface&, const Rect&, Color)>;

struct MenuItem {
  std::string text;  // "&" before the mnemonic; a tab or character 8 begins the shortcut column
  int id = 0;        // the command; 0 for a submenu without a number and for a separator
  bool enabled = true;
  bool checked = false;
  bool popup = false;  // opens its children, also when there are none yet
  std::vector<MenuItem> children;
  MenuFace face;  // in place of the text

  bool isSeparator() const { return text.empty() && !popup && !face; }
};

using MenuItems = std::vector<MenuItem>;

MenuItem menuSeparator();
MenuItem subMenu(std::string text, MenuItems children, int id = 0);

std::string menuLabel(std::string_view text);     // without the shortcut
std::string menuShortcut(std::string_view text);  // only the shortcut

// The first item with this command, anywhere below; none when there is none.
const MenuItem* findMenuItem(const MenuItems& items, int id);

// Every item of that command anywhere below. The number of items found.
int enableMenuItem(MenuItems& items, int id, bool enabled);
int checkMenuItem(MenuItems& items, int id, bool checked);

// Separators at either end or next to another one are left out when a menu is shown; this takes them out of the tree.
void dropIdleSeparators(MenuItems& items);

// The menu bar of a window.
class MenuBar {
 public:
  MenuBar();
  ~MenuBar();
  MenuBar(const MenuBar&) = delete;
  MenuBar& operator=(const MenuBar&) = delete;

  MenuItems items;

  // A menu of the bar is about to be seen: the program brings its items up to date.
  std::function<void(int index)> opening;
  std::function<void(int id)> chosen;
  std::function<void(int id)> highlighted;  // under the pointer or the arrow keys; 0 when the menus close

  // After a change of the bar itself: its menus, their names, whether they are enabled.
  void refresh();
  // Opens the first menu for the arrow keys, as F10 does.
  void open();

  // For the window that shows it, which owns the result. Only the last one follows.
  QMenuBar* createWidget(QWidget* parent);

 private:
  struct State;
  std::unique_ptr<State> state_;
};

// Opens at a point of the screen and waits. The command chosen, 0 for none.
int runPopupMenu(const Window& owner, const MenuItems& items, Point at,
                 const std::function<void(int id)>& highlighted = {});

}  // namespace fv
