// What the main window needs of the folders below it: files, embedded objects, the story editor. Filled once when the
// program starts; an empty slot does nothing and gives 0.
#pragma once

#include <string>

#include "drawing/object_drawers.h"
#include "platform/desktop/events.h"
#include "platform/desktop/menu.h"
#include "shared/hook.h"

namespace fv {

enum class PortfolioTask {
  KeepDesigns,  // before the open publication, which they have joined, is closed; false: it must stay open
  JoinAgain,    // the current file's designs, after a new publication was made
  SaveAtEnd,    // false: the user does not want to leave
};

enum class InPlaceTask { Deactivate, PlaceFrame };

struct MenuFacts;

struct FrameHooks {
  // False when the user goes on with the publication, or when saving it failed.
  Hook<bool()> querySaveChanges;
  Hook<bool(const std::string& path)> openPublicationFile;  // the user knows why it failed
  Hook<bool(PortfolioTask task)> portfolio;
  Hook<void()> updatePasteCommands;
  Hook<void()> filters;  // for pictures and texts
  Hook<bool(bool start)> embedding;
  Hook<bool(InPlaceTask task)> inPlace;
  Hook<void(int message)> storyEditor;

  // The menu bar: its menus for the present mode and level, and one of them before it is seen.
  Hook<void(MenuBar& menus)> buildMenus;
  Hook<void(MenuBar& menus, int index)> prepareMenu;
  Hook<int(const KeyEvent& key)> findAccelerator;  // a command

  // 3 because something else came first, 7 because the user wants it, or the command that does. Not 0: the drag goes on
  // and the command must not run.
  Hook<int(int reason)> cancelDrag;
  Hook<void()> applyBarEdits;       // values that were typed into bars
  Hook<void()> discardInFrameEdit;  // values that were stepped in a bar and not yet taken over
  Hook<bool(const std::string& path)> mergePortfolio;
  Hook<void(MenuFacts& facts)> addMenuFacts;  // what folders above know of clipboard and lists
};
FrameHooks& frameHooks();

}  // namespace fv
