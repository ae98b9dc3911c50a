#include "dialogs/pages/clean_up.h"

#include "docfile/preferences.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/bar_host.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr int HiddenItems = 101;

struct WindowPart {
  StringId name;
  int bit;  // in the program's options
};
constexpr WindowPart Parts[] = {{StringId::TitleBar, 1}, {StringId::Menus, 2},  {StringId::Scrollbars, 32},
                                {StringId::Guides, 8},   {StringId::Frames, 4}, {StringId::PageHints, 16},
                                {StringId::Rulers, 256}};

// Behind an entry stands the bit of a part of the window, or a bar.
constexpr int FirstBar = 0x10000;

bool isHidden(int item) {
  return item < FirstBar ? (programOptions().clearScreen & item) != 0 : barHost().isInTheWay(item - FirstBar);
}

bool open(const Dialog& dialog) {
  const Control list = dialog.item(HiddenItems);
  MenuItems bars;
  barHost().list(bars);
  for (const WindowPart& part : Parts) list.add(LoadStringRes(part.name), part.bit);
  for (const auto& bar : bars) list.add(menuLabel(bar.text), FirstBar + bar.id);
  for (int i = 0; i < list.count(); ++i) list.setSelected(i, isHidden(int(list.data(i))));
  list.setTop(0);
  return true;
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  if (id == DialogOk) {
    const Control list = dialog.item(HiddenItems);
    int hidden = 0;
    for (int i = 0; i < list.count(); ++i) {
      const int item = int(list.data(i));
      if (item >= FirstBar) {
        barHost().setInTheWay(item - FirstBar, list.isSelected(i));
      } else if (list.isSelected(i)) {
        hidden |= item;
      }
    }
    programOptions().clearScreen = hidden;
  }
  dialog.close(id);
}

}  // namespace

void registerCleanUp() { registerDialogs({DialogId::CleanUp}, {.opening = open, .command = command}); }

}  // namespace fv
