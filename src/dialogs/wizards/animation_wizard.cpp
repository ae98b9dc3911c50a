#include "dialogs/wizards/animation_wizard.h"

#include <string>
#include <vector>

#include "dialogs/wizards/gallery.h"
#include "exchange/pictures/picture_import.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/property_sheets.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "platform/graphics/imaging.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/samples.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/sheet_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

enum Item : int { FirstCategory = 61, LastCategory = 67 };

struct AnimationChoice {
  std::string category, file;
};
AnimationChoice& choice() { return session().part<AnimationChoice>(); }

std::string animationFolder() { return sampleFolder("AnimatedGIFDir"); }
std::string animationExtension() { return ReadSetting("Extensions", "AnimatedGIFFileExtension"); }
std::string pathOf(const std::string& name) {
  return joinPath(joinPath(animationFolder(), choice().category), name + '.' + animationExtension());
}

int takeCategory(const Dialog& page, int notification) {
  if (notification == PageNext) choice().category = page.item(page.checkedRadio(FirstCategory, LastCategory)).text();
  return 0;
}

std::vector<std::string> animationNames() {
  const std::string extension = animationExtension();
  std::vector<std::string> names;
  for (const FileInfo& file : listFolder(joinPath(animationFolder(), choice().category))) {
    if (!file.folder && sameText(GetFileExtension(file.name), extension))
      names.push_back(file.name.substr(0, file.name.size() - extension.size() - 1));
  }
  return names;
}

void play(const std::string& name, MovingPicture& preview) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(pathOf(name), bytes);
  if (const std::optional<Picture> animation = readPicture(bytes)) preview.play(*animation);
}

int take(const std::string& name) {
  if (name.empty()) return StayOnPage;
  choice().file = pathOf(name);
  return 0;
}

void runAnimationWizard() {
  if (animationFolder().empty()) return void(ShowMessageId(StringId::ComponentNotInstalledRun, BoxOk | BoxWarning));
  if (RunPropertySheet(SheetId::AnimatedGif, 0) != WizardCancelled) placePictureFile(choice().file);
}

}  // namespace

void registerAnimationWizard() {
  using enum DialogId;
  registerDialogs({AnimatedGIFWizard1, AnimatedGIFWizard4}, {});
  registerDialogs({AnimatedGIFWizard2}, {.page = takeCategory});
  registerDialogs({AnimatedGIFWizard3},
                  galleryHandlers([] { return GalleryList{.names = animationNames, .show = play, .chosen = take}; }));
  addCommands({{CommandId::AnimatedGif, runAnimationWizard}});
}

}  // namespace fv
