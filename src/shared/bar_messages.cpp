#include "shared/bar_messages.h"

#include "shared/bar_host.h"

namespace fv {

std::intptr_t SendBarMessage(int message, std::intptr_t argument, void* pointer) {
  const BarHost& host = barHost();
  const int number = int(argument);
  switch (message) {
    case BarFreeArea:
      return pointer ? host.freeArea(*static_cast<Rect*>(pointer)), 1 : 0;
    case BarList:
      return pointer ? host.list(*static_cast<MenuItems*>(pointer)), 1 : 0;
    case BarLoadAll:
      return pointer ? host.loadAll(*static_cast<Window*>(pointer)), 1 : 0;
    case BarHasPendingEdit:
      return host.hasPendingEdit();
    case BarMayLayOut:
      return !host.holdsLayout();
    case BarOptions:
      return host.option(number);
    case BarSave:
      return host.save(), 1;
    case BarToggle:
      return host.toggle(number), 1;
    case BarCleanUp:
      return host.cleanUp(), 1;
    case BarRefreshText:
      return host.refreshText(number), 1;
    case BarRefillLists:
      return host.refillLists(number), 1;
    case BarSelectionChanged:
      return host.selectionChanged(number), 1;
    case BarChangeItem:
      return host.changeItem(number), 1;
    case BarUpdateStates:
    case BarRefreshControls:
      return host.updateStates(number), 1;
    case BarDestroyAll:
      return host.destroyAll(), 1;
    case BarResetAll:
      return host.resetAll(), 1;
    default:
      return 0;
  }
}

}  // namespace fv
