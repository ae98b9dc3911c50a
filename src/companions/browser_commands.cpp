#include "companions/browser_commands.h"

#include <algorithm>
#include <functional>

#include "companions/browser_dialogs.h"
#include "companions/browser_state.h"
#include "companions/browser_window.h"
#include "companions/catalogue_printing.h"
#include "companions/embedded_item.h"
#include "companions/gallery.h"
#include "companions/gallery_documents.h"
#include "companions/internet_preferences.h"
#include "companions/thumbnail_view.h"
#include "companions/view_selection.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv::companions {

namespace {

using Fact = bool (*)();

bool always() { return true; }
bool canAddCategory() { return gallery().file.isWritable(); }
bool canChangeCategory() { return canAddCategory() && gallery().currentCategory(); }
bool hasPicture() { return gallery().currentPicture(); }
bool canRemovePicture() { return canAddCategory() && hasPicture(); }
bool canSelectCategory() { return gallery().categories.size() >= 2; }
bool canPrint() { return gallery().currentCategory(); }
bool isEmbedded() { return browserState().embedded; }

template <ViewMode Mode>
bool isShownAs() {
  return gallery().mode == Mode;
}
template <Option Each>
bool isOn() {
  return hasOption(Each);
}
template <Option Each>
void turn() {
  setOption(Each, !hasOption(Each));
}

template <int Topic>
void showHelp() {
  if (!ShowHelpTopic(HelpCommand::Topic, Topic)) showBox(StringId::ComponentNotInstalledRun, BoxOk | BoxInformation);
}

struct CommandRow {
  Command command;
  StringId text;  // "Name\tShortcut#Prompt"
  void (*run)();
  Fact enabled = always;
  Fact checked = nullptr;
};

constexpr CommandRow Rows[] = {
    {Command::New, StringId::ClipNew, beginNewGallery},
    {Command::Open, StringId::ClipOpen, openOtherGallery},
    {Command::Save, StringId::ClipSave, [] { saveOpenGallery(); }},
    {Command::SaveAs, StringId::ClipSaveAs, [] { saveGalleryAs(); }},
    {Command::Print, StringId::ClipPrint, printCatalogue, canPrint},
    {Command::PrintPreview, StringId::ClipPrintPreview, previewCatalogue, canPrint},
    {Command::PrintSetup, StringId::ClipPrintSetup, choosePrinter},
    {Command::Update, StringId::ClipUpdate, updateEmbeddedItem, isEmbedded},
    {Command::Exit, StringId::ClipExit, closeBrowser},
    {Command::Cut, StringId::ClipCut, cutPicture, canRemovePicture},
    {Command::Copy, StringId::ClipCopy, [] { copyPicture(); }, hasPicture},
    {Command::Delete, StringId::ClipDelete, [] { removePicture(gallery().picture); }, canRemovePicture},
    {Command::NewCategory, StringId::ClipNewCategory, askNewCategory, canAddCategory},
    {Command::RenameCategory, StringId::ClipRenameCategory, askCategoryName, canChangeCategory},
    {Command::DeleteCategory, StringId::ClipDeleteCategory, askDeleteCategory, canChangeCategory},
    {Command::AddPictures, StringId::ClipAddPictures, askPictures, canChangeCategory},
    {Command::SelectCategory, StringId::ClipSelectCategory, askCategory, canSelectCategory},
    {Command::Toolbars, StringId::ClipToolbars, askToolbars},
    {Command::StatusBar, StringId::ClipStatusBar, turn<Option::StatusBar>, always, isOn<Option::StatusBar>},
    {Command::CategoryList, StringId::ClipCategoryList, turn<Option::Categories>, always, isOn<Option::Categories>},
    {Command::SmallPictures, StringId::ClipSmallPictures, [] { setViewMode(ViewMode::SmallPictures); }, always,
     isShownAs<ViewMode::SmallPictures>},
    {Command::PictureDetails, StringId::ClipPictureDetails, [] { setViewMode(ViewMode::PictureDetails); }, always,
     isShownAs<ViewMode::PictureDetails>},
    {Command::FitToWindow, StringId::ClipFitToWindow, turnFitToWindow, hasPicture, isShownAs<ViewMode::FitToWindow>},
    {Command::AlwaysOnTop, StringId::ClipAlwaysOnTop, turn<Option::AlwaysOnTop>, always, isOn<Option::AlwaysOnTop>},
    {Command::InternetPreferences, StringId::ClipInternetPreferences, askInternetPreferences},
    {Command::Help, StringId::ClipHelp, showHelp<1000>},
    {Command::HelpTopics, StringId::ClipHelpTopics, showHelp<1002>},
    {Command::About, StringId::ClipAbout, showAboutBox},
};

const CommandRow* rowOf(Command command) {
  const auto row = std::ranges::find(Rows, command, &CommandRow::command);
  return row == std::end(Rows) ? nullptr : row;
}

int recentPlace(Command command) {
  const int place = int(command) - int(Command::RecentGallery);
  return place >= 0 && place < MostRecentGalleries ? place : -1;
}

// As the menus write it.
std::string nameOfKey(const KeyEvent& key) {
  std::string name = key.modifiers.control ? "Ctrl+" : "";
  if (key.key >= keyOf('A') && key.key <= keyOf('Z')) return name + char(key.key);
  if (key.key == Key::Delete) return name + "Del";
  if (key.key == Key::Insert) return name + "Ins";
  return key.key == Key::F1 ? name + "F1" : std::string();
}

}  // namespace

bool isEnabled(Command command) {
  const CommandRow* row = rowOf(command);
  return row ? row->enabled() : recentPlace(command) >= 0;
}

bool isChecked(Command command) {
  const CommandRow* row = rowOf(command);
  return row && row->checked && row->checked();
}

void runCommand(Command command) {
  const std::vector<std::string> recent = recentGalleries();
  const int place = recentPlace(command);
  if (place >= 0 && place < int(recent.size())) openGalleryInstead(recent[std::size_t(place)]);
  const CommandRow* row = rowOf(command);
  if (!row || !row->enabled()) return;
  row->run();
  showCommandStates();
}

std::string menuTextOf(Command command) {
  const CommandRow* row = rowOf(command);
  return row ? std::string(textBeforeHash(LoadStringRes(row->text))) : std::string();
}

std::string nameOf(Command command) {
  std::string name = menuLabel(menuTextOf(command));
  std::erase(name, '&');
  while (name.ends_with('.')) name.pop_back();
  return name;
}

std::string_view promptOf(Command command) {
  const CommandRow* row = rowOf(command);
  return row ? textBehindHash(LoadStringRes(row->text)) : std::string_view();
}

bool runShortcut(const KeyEvent& key) {
  const std::string name = nameOfKey(key);
  if (!key.down || key.modifiers.alt || name.empty()) return false;
  const auto row = std::ranges::find_if(
      Rows, [&](const CommandRow& each) { return menuShortcut(menuTextOf(each.command)) == name; });
  if (row == std::end(Rows)) return false;
  runCommand(row->command);
  return true;
}

}  // namespace fv::companions
