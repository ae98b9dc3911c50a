// The main window: its parts, their places, and what it hears from the desktop.
#pragma once

#include "platform/desktop/windows/menu.h"
#include "platform/desktop/windows/window.h"

namespace fv {

struct MainWindow {
  Window window;
  MenuBar menus;
};
MainWindow& mainWindowParts();

bool CreateMainWindow();
void destroyMainWindow();

enum class FrameLayout {
  Places = 0,
  BarSizes = 2,  // bars work out their size again, and everything is painted
  Repaint = 3,
  Rulers = 5,    // they were shown or hidden
};
void RelayoutFrame(FrameLayout what = FrameLayout::Places);

// As it was when the program ended last; maximised where that place is on no screen any more.
Rect GetMainWindowRect();
void storeMainWindowRect();

void HandleFrameActivation(bool activated);
bool IsProgramForeground();
void postInFrameEditEnded();

}  // namespace fv
