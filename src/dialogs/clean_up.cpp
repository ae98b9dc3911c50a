#include "dialogs/clean_up.h"

#include "docfile/preferences.h"
#include "frame/dialog_registry.h"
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

bool open(const Dialog& dialog) {
  const Control list = dialog.item(HiddenItems);
  for (const WindowPart& part : Parts) list.add(LoadStringRes(part.name), part.bit);
  for (int i = 0; i < list.count(); ++i) list.setSelected(i, programOptions().clearScreen & int(list.data(i)));
  list.setTop(0);
  return true;
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  if (id == DialogOk) {
    const Control list = dialog.item(HiddenItems);
    int hidden = 0;
    for (int i = 0; i < list.count(); ++i) {
      if (list.isSelected(i)) hidden |= int(list.data(i));
    }
    programOptions().clearScreen = hidden;
  }
  dialog.close(id);
}

}  // namespace

void registerCleanUp() { registerDialogs({DialogId::CleanUp}, {.opening = open, .command = command}); }

}  // namespace fv
