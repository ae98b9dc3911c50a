// What the user can tell the browser to do, from menus, buttons and keys.
#pragma once

#include <string>
#include <string_view>

#include "platform/desktop/windows/events.h"
#include "platform/desktop/windows/menu.h"

namespace fv::companions {

enum class Command : int {
  InternetPreferences = 32769,
  SmallPictures = 32771,
  PictureDetails = 32772,
  FitToWindow = 32773,
  NewCategory = 32777,
  DeleteCategory = 32778,
  RenameCategory = 32779,
  AddPictures = 32782,
  Delete = 32783,
  SelectCategory = 32785,
  SaveAs = 32786,
  Save = 32787,
  New = 57600,
  Open = 57601,
  PrintSetup = 57606,
  Print = 57607,
  RecentGallery = 57616,  // the first of four
  PrintPreview = 57609,
  Update = 57610,
  Copy = 57634,
  Cut = 57635,
  About = 57664,
  Exit = 57665,
  StatusBar = 59393,
  CategoryList = 61300,
  AlwaysOnTop = 61301,
  Help = 61302,
  Toolbars = 61303,
  HelpTopics = 61304,
};

bool isEnabled(Command command);
bool isChecked(Command command);
void runCommand(Command command);  // nothing while it is disabled

std::string menuTextOf(Command command);
std::string nameOf(Command command);  // without mnemonic, dots and shortcut
std::string_view promptOf(Command command);

// True: the key was one of a command.
bool runShortcut(const KeyEvent& key);

}  // namespace fv::companions
