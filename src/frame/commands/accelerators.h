// Shortcuts of the keyboard, as the table of commands names them.
#pragma once

#include "platform/desktop/windows/events.h"

namespace fv {

// While an embedded object has the menus only a few commands can be reached by key.
enum class AcceleratorTable { Program = 1, Embedding = 2 };
AcceleratorTable SetAcceleratorTable(AcceleratorTable table);  // the one before

// A command, or 0. Nothing is run.
int FindAccelerator(const KeyEvent& key);

}  // namespace fv
