#include "companions/browser_dialogs.h"

#include <charconv>

#include "companions/browser_state.h"
#include "companions/browser_window.h"
#include "companions/gallery.h"
#include "companions/picture_loading.h"
#include "companions/picture_places.h"
#include "companions/thumbnail_view.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

int run(DialogId dialog, DialogListener& listener) {
  return runDialog(browserState().window, describeDialog(numberOf(dialog)), listener);
}

struct NameDialog : DialogListener {
  enum Item : int { Prompt = 1152, Name = 1001 };

  bool opening(Dialog dialog) override {
    dialog.item(Prompt).setText(prompt);
    dialog.item(Name).setText(name);
    dialog.item(Name).focus();
    selected ? dialog.item(Name).selectText() : dialog.item(Name).selectText(int(name.size()), int(name.size()));
    return false;
  }
  void command(Dialog dialog, int id, int notification) override {
    if (notification != Clicked) return;
    if (id == DialogOk) {
      name = dialog.item(Name).text();
      if (name.empty()) return dialog.item(Name).focus();
    }
    DialogListener::command(dialog, id, notification);
  }

  std::string prompt, name;
  bool selected = true;
};

// One entry for each category, the current one selected.
struct CategoryDialog : DialogListener {
  static constexpr int List = 10;

  bool opening(Dialog dialog) override {
    for (const GalleryCategory& category : gallery().categories) dialog.item(List).add(category.name);
    dialog.item(List).select(gallery().category);
    dialog.item(List).focus();
    return false;
  }
  void command(Dialog dialog, int id, int notification) override {
    if (id == List && notification == DoubleClicked) return command(dialog, DialogOk, Clicked);
    if (id == DialogOk) chosen = dialog.item(List).selected();
    DialogListener::command(dialog, id, notification);
  }

  int chosen = -1;
};

struct ToolbarsDialog : DialogListener {
  enum Item : int { Bars = 400, Large = 200, Colored = 100, Tips = 300 };
  static constexpr std::pair<StringId, Option> Rows[] = {{StringId::ClipStandardBar, Option::Toolbar},
                                                         {StringId::ClipCategoriesBar, Option::Categories},
                                                         {StringId::ClipStatusLine, Option::StatusBar}};

  bool opening(Dialog dialog) override {
    for (const auto& [name, option] : Rows) {
      const int row = dialog.item(Bars).add(LoadStringRes(name));
      dialog.item(Bars).setSelected(row, hasOption(option));
    }
    dialog.item(Large).check(hasOption(Option::LargeButtons));
    dialog.item(Colored).check(!hasOption(Option::PlainButtons));
    dialog.item(Tips).check(!hasOption(Option::NoTips));
    return true;
  }
  void command(Dialog dialog, int id, int notification) override {
    if (id == DialogOk && notification == Clicked) {
      for (int row = 0; row < int(std::size(Rows)); ++row)
        setOption(Rows[row].second, dialog.item(Bars).isSelected(row));
      setOption(Option::LargeButtons, dialog.item(Large).checked() == 1);
      setOption(Option::PlainButtons, dialog.item(Colored).checked() != 1);
      setOption(Option::NoTips, dialog.item(Tips).checked() != 1);
    }
    DialogListener::command(dialog, id, notification);
  }
};

struct AboutDialog : DialogListener {
  enum Item : int { Program = 110, Notice = 111 };

  bool opening(Dialog dialog) override {
    dialog.item(Program).setText(LoadStringRes(StringId::ClipProgram));
    dialog.item(Notice).setText(LoadStringRes(StringId::ClipNotice));
    return true;
  }
};

}  // namespace

std::optional<std::string> askName(std::string_view prompt, std::string_view proposal, bool selected) {
  NameDialog dialog;
  dialog.prompt = prompt;
  dialog.name = proposal;
  dialog.selected = selected;
  return run(DialogId::ClipName, dialog) == DialogOk ? std::optional(dialog.name) : std::nullopt;
}

void askNewCategory() {
  const std::optional<std::string> name = askName(LoadStringRes(StringId::ClipNameOfCategory), {});
  if (!name) return;
  if (findCategory(*name) >= 0) {
    showBox(StringId::ClipCategoryExists, BoxWarning);
    return;
  }
  addCategory(*name);
}

void askCategoryName() {
  // Whoever makes the reference catalogue keeps the names with Shift.
  if (browserState().referencePrint && modifiersNow().shift) return;
  const std::string& now = gallery().currentCategory()->name;
  const std::optional<std::string> name = askName(LoadStringRes(StringId::ClipNewNameOfCategory), now);
  if (name && !renameCategory(*name)) showBox(StringId::ClipCategoryExists, BoxWarning);
}

void askDeleteCategory() {
  if (showBox(galleryText(StringId::ClipDeleteCategoryQuestion), BoxYesNo | BoxQuestion) == BoxAnswer::Yes)
    deleteCategory();
}

void askCategory() {
  CategoryDialog dialog;
  if (run(DialogId::ClipSelectCategory, dialog) == DialogOk && dialog.chosen != gallery().category)
    selectCategory(dialog.chosen);
}

void askPictures() {
  if (modifiersNow().shift) {
    browserState().relativePaths = true;
    storePathsAnew();
    browserState().relativePaths = false;
    return;
  }
  struct TypeListener : FileListener {
    void typeChanged(FileChooser& files) override { type = files.type(); }
    int type = 0;
  } listener;
  FileRequest request;
  request.several = true;
  request.folder = preference("LastPictureDir");
  request.types = pictureTypes();
  request.dialog.caption = LoadStringRes(StringId::ClipAddThumbnails);
  // All files at the first time, then the kind that was chosen last.
  request.type = int(request.types.size()) - 1;
  const std::string last = preference("LastGraphicImport");
  for (int type = 0; type < int(request.types.size()); ++type)
    if (request.types[std::size_t(type)].name == last) request.type = type;
  listener.type = request.type;
  FileChooser chooser(request, listener);
  if (chooser.run(browserState().window).empty()) return;
  setPreference("LastGraphicImport", request.types[std::size_t(listener.type)].name);
  setPreference("LastPictureDir", chooser.folder());
  bringPictures(chooser.chosen());
}

void bringPictures(const std::vector<std::string>& paths) {
  if (addPictures(paths)) return scrollSelectionIntoView();
  showBox(StringId::ClipNoPictures, BoxInformation);
}

void askToolbars() {
  ToolbarsDialog dialog;
  run(DialogId::ClipToolbars, dialog);
}

void showAboutBox() {
  AboutDialog dialog;
  run(DialogId::ClipAbout, dialog);
}

}  // namespace fv::companions
