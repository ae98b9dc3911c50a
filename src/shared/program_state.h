// What the whole program knows of itself while it runs.
#pragma once

#include "platform/desktop/windows/canvas.h"

namespace fv {

struct ProgramState {
  Canvas pageView;              // none until it is made
  char decimalSeparator = '.';  // of what the user reads and types; files and settings always have a point
  bool modalFrameMode = false;  // a dialog, a box or a progress window holds the main window
  bool demoPlayback = false;    // a tour moves the program: keys and buttons read as up
};

ProgramState& programState();

}  // namespace fv
