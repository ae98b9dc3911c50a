#include "dialogs/options/save_settings.h"

#include "docfile/doors.h"
#include "docfile/preferences.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/settings.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

enum Item : int { Defaults = 103, Styles = 104, OnExit = 120 };

struct Choice {
  int box;
  std::uint32_t setting;
};
constexpr Choice Choices[] = {{101, SavedSettings::Preferences},
                              {102, SavedSettings::PageSizeAndMargins},
                              {Defaults, SavedSettings::ObjectDefaults},
                              {Styles, SavedSettings::ObjectStyles}};

bool open(const Dialog& dialog) {
  std::uint32_t chosen = programOptions().saveSettings;
  if (chosen & SavedSettings::ObjectStyles) chosen |= SavedSettings::ObjectDefaults;
  for (const Choice& choice : Choices) dialog.item(choice.box).check(chosen & choice.setting ? 1 : 0);
  dialog.item(OnExit).check(viewWords().wizardOffers & SavesSettingsOnExit ? 1 : 0);
  return true;
}

void save(const Dialog& dialog) {
  std::uint32_t chosen = 0;
  for (const Choice& choice : Choices) {
    if (dialog.item(choice.box).checked() == 1) chosen |= choice.setting;
  }
  applyFlag(viewWords().wizardOffers, SavesSettingsOnExit,
            dialog.item(OnExit).checked() == 1 ? FlagOp::Set : FlagOp::Clear);
  programOptions().saveSettings = chosen;
  dialog.close(DialogOk);
  const BusyScope busy;
  const SettingsBurst burst;
  SaveSettings(chosen, shownPage());
  if (!SaveDefaultsFile(chosen)) ShowMessageId(StringId::ErrorOccurredWhenTrying, BoxOk | BoxWarning);
  SaveExitSettings();
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == DialogOk) return save(dialog);
  if (id == DialogCancel) return dialog.close(DialogCancel);
  // Styles are saved with the defaults.
  if (id == Defaults && dialog.item(Defaults).checked() == 0) dialog.item(Styles).check(0);
  if (id == Styles && dialog.item(Styles).checked() == 1) dialog.item(Defaults).check(1);
}

}  // namespace

void registerSaveSettings() { registerDialogs({DialogId::SaveSettings}, {.opening = open, .command = command}); }

}  // namespace fv
