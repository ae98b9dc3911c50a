// The dialog from which buttons are dragged onto bars. While it is open the buttons of all bars on that window can be
// arranged and do nothing else.
#pragma once

#include "bars/bar.h"

namespace fv {

void registerCustomize();

// Of the window in use: that of the story editor while a story is written.
void showCustomize();
void endCustomizing();

bool isCustomizing(BarOwner owner);
bool isOverCustomize(Point screen);  // what is dropped there is thrown away

// The dialog says what it does, and the bar shows which one is meant.
void selectForCustomizing(const BarRef& bar, std::size_t item);
bool isSelectedForCustomizing(const Bar& bar, std::size_t item);

}  // namespace fv
