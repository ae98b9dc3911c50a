// The door by number to what BarHost does.
#pragma once

#include <cstdint>

namespace fv {

enum BarMessage : int {
  BarFreeArea = 3,  // pointer: a Rect, which keeps what the bars leave of it
  BarHasPendingEdit = 6,
  BarSave = 29,
  BarToggle = 59,       // argument: a bar
  BarCleanUp = 66,      // argument 1: hidden for the moment; 0: back
  BarList = 72,         // pointer: MenuItems, to which every bar adds itself
  BarLoadAll = 83,      // pointer: the main window
  BarRefreshText = 87,  // argument, here and below: an item, -1 for all
  BarRefillLists = 99,
  BarSelectionChanged = 101,
  BarChangeItem = 104,
  BarUpdateStates = 106,
  BarDestroyAll = 108,
  BarRefreshControls = 112,
  BarMayLayOut = 130,
  BarOptions = 137,  // argument: the option
  BarResetAll = 143,
};

// A plain call, answered at once. 0 for a number that it does not know.
std::intptr_t SendBarMessage(int message, std::intptr_t argument = 0, void* pointer = nullptr);

}  // namespace fv
