// The frame of the browser: buttons above, categories at the left, a line of status below, pictures in the middle.
#pragma once

#include "platform/desktop/windows/window.h"

namespace fv::companions {

// As they are stored, one bit each.
enum class Option : int {
  Toolbar = 0x01,
  StatusBar = 0x02,
  Maximized = 0x04,
  Categories = 0x08,
  AlwaysOnTop = 0x10,
  PlainButtons = 0x20,
  LargeButtons = 0x40,
  NoTips = 0x80,
};
bool hasOption(Option option);
void setOption(Option option, bool on);  // seen at once

bool createBrowserWindow();
void closeBrowser();  // asks about changes
void rememberPlace();

void showGallery();        // all of it, after a change
void showCommandStates();  // on the buttons
void fitWindowToCells();   // resizing leads to whole cards

}  // namespace fv::companions
