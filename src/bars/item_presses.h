// What the buttons of bars do.
#pragma once

#include "bars/bar.h"

namespace fv {

// The second press of a double click asks for all choices, or goes further.
void pressBarItem(Bar& bar, std::size_t item, bool second);
bool hasSecondPress(const BarItem& item);

// Commands that only bars have: capitals, bullets and numbers switched on and off.
void addMarkCommands();

}  // namespace fv
