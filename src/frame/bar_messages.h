// What is asked of the bars around the page view, through SendBarMessage.
#pragma once

namespace fv {

enum BarMessage : int {
  BarFreeArea = 3,       // pointer: a Rect, which takes what the bars leave of the main window
  BarLayOutDocked = 24,  //
  BarSave = 29,          // with the places of all bars
  BarRecalculateSize = 39,
  BarSyncActive = 41,
  BarToggle = 59,       // argument: a bar; shown or hidden
  BarCleanUp = 66,      // argument 1: hidden for the moment; 0: back
  BarList = 72,         // pointer: MenuItems, to which every bar adds itself
  BarLoadAll = 83,      // pointer: the main window
  BarRefreshText = 87,  // argument: a pane
  BarSetChecked = 94,   // argument: an item; pointer: not null for on
  BarSelectionChanged = 101,
  BarChangeItem = 104,  // argument: what the item whose menu was open shows from now on
  BarUpdateStates = 106,
  BarDestroyAll = 108,
  BarRefreshControls = 112,
  BarMayLayOut = 130,  // argument -1; 0: somebody holds the layout and will ask for it
  BarResetAll = 143,
};

}  // namespace fv
