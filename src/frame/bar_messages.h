// What is asked of the bars around the page view, through SendBarMessage.
#pragma once

namespace fv {

enum BarMessage : int {
  BarFreeArea = 3,  // pointer: a Rect, which takes what the bars leave of the main window
  BarHasPendingEdit = 6,
  BarLayOutDocked = 24,  //
  BarSave = 29,          // with the places of all bars
  BarRecalculateSize = 39,
  BarSyncActive = 41,
  BarToggle = 59,       // argument: a bar; shown or hidden
  BarCleanUp = 66,      // argument 1: hidden for the moment; 0: back
  BarList = 72,         // pointer: MenuItems, to which every bar adds itself
  BarSetFlags = 76,     // argument: a mask; pointer: not null to set it
  BarLoadAll = 83,      // pointer: the main window
  BarRefreshText = 87,  // argument: a pane
  BarSetChecked = 94,   // argument: an item; pointer: not null for on
  BarRefillLists = 99,  // argument: an item, -1 for all
  BarSelectionChanged = 101,
  BarChangeItem = 104,  // argument: what the item whose menu was open shows from now on
  BarUpdateStates = 106,
  BarDestroyAll = 108,
  BarRefreshControls = 112,
  BarMayLayOut = 130,  // argument -1; 0: somebody holds the layout and will ask for it
  BarOptions = 137,    // argument: bits; whether one was on. Pointer: an int, 1 switches them on, 0 off, 2 only asks
  BarResetAll = 143,
};

}  // namespace fv
