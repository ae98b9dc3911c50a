#include "companions/browser_menus.h"

#include <initializer_list>
#include <memory>

#include "companions/browser_commands.h"
#include "companions/browser_state.h"
#include "companions/browser_window.h"
#include "companions/gallery.h"
#include "companions/gallery_documents.h"
#include "companions/status_line.h"
#include "shared/label_text.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

constexpr Command Line{};  // between groups

MenuItem itemOf(Command command) {
  if (command == Line) return menuSeparator();
  MenuItem item;
  item.id = int(command);
  item.text = menuTextOf(command);
  item.enabled = isEnabled(command);
  item.checked = isChecked(command);
  return item;
}

MenuItems itemsOf(std::initializer_list<Command> commands) {
  MenuItems items;
  for (const Command command : commands) items.push_back(itemOf(command));
  return items;
}

MenuItems fileMenu() {
  MenuItems items = itemsOf({Command::New, Command::Open, Command::Save, Command::SaveAs, Line, Command::Print,
                             Command::PrintPreview, Command::PrintSetup, Line});
  if (browserState().embedded) items.insert(items.begin() + 2, itemOf(Command::Update));
  int number = 0;
  for (const std::string& path : recentGalleries()) {
    MenuItem item;
    item.id = int(Command::RecentGallery) + number++;
    item.text = "&" + std::to_string(number) + " " + labelText(path);
    items.push_back(std::move(item));
  }
  items.push_back(menuSeparator());
  items.push_back(itemOf(Command::Exit));
  return items;
}

MenuItems menuOf(int index) {
  switch (index) {
    case 0:
      return fileMenu();
    case 1:
      return itemsOf({Command::Cut, Command::Copy, Command::Delete, Line, Command::NewCategory, Command::RenameCategory,
                      Command::DeleteCategory, Command::SelectCategory, Line, Command::AddPictures});
    case 2:
      return itemsOf({Command::Toolbars, Command::CategoryList, Command::StatusBar, Line, Command::SmallPictures,
                      Command::PictureDetails, Command::FitToWindow});
    case 3:
      return itemsOf({Command::AlwaysOnTop, Line, Command::InternetPreferences});
    default:
      return itemsOf({Command::HelpTopics, Line, Command::About});
  }
}

constexpr StringId MenuNames[] = {StringId::ClipFileMenu, StringId::ClipEditMenu, StringId::ClipViewMenu,
                                  StringId::ClipOptionsMenu, StringId::ClipHelpMenu};

}  // namespace

void giveMenus(const Window& window) {
  MenuBar& bar = session().part<MenuBar>();
  bar.items.clear();
  for (const StringId name : MenuNames)
    bar.items.push_back(subMenu(std::string(LoadStringRes(name)), menuOf(int(bar.items.size()))));
  bar.opening = [&bar](int index) { bar.items[std::size_t(index)].children = menuOf(index); };
  bar.chosen = [](int id) { runCommand(Command(id)); };
  bar.highlighted = [](int id) { showPrompt(promptOf(Command(id))); };
  window.setMenuBar(bar);
}

void openMenus() { session().part<MenuBar>().open(); }

void openContextMenu(Point onScreen) {
  MenuItems menu;
  if (gallery().currentPicture()) {
    menu = itemsOf({Command::Cut, Command::Copy, Command::Delete, Line, Command::FitToWindow, Command::SmallPictures,
                    Command::PictureDetails, Line, Command::SelectCategory});
    menu[2].text = LoadStringRes(StringId::ClipClear);
  } else {
    menu = itemsOf({Command::New, Command::Open, Command::Save, Command::SaveAs, Line, Command::Print,
                    Command::PrintSetup, Line, Command::SmallPictures, Command::PictureDetails, Line,
                    Command::NewCategory, Command::AddPictures, Command::SelectCategory});
  }
  const int chosen =
      runPopupMenu(browserState().window, menu, onScreen, [](int id) { showPrompt(promptOf(Command(id))); });
  showPrompt({});
  if (chosen != 0) runCommand(Command(chosen));
}

}  // namespace fv::companions
