#include "bars/message_hub.h"

#include "bars/bar_commands.h"
#include "bars/bar_file.h"
#include "bars/bar_mouse.h"
#include "bars/bar_window.h"
#include "bars/customize.h"
#include "bars/dock_layout.h"
#include "bars/item_presses.h"
#include "bars/item_sizes.h"
#include "bars/portfolio_bar.h"
#include "bars/portfolio_dialogs.h"
#include "bars/toolbar_dialogs.h"
#include "bars/value_fields.h"
#include "bars/value_setups.h"
#include "frame/geometry_boxes.h"
#include "frame/main_window.h"
#include "shared/bar_host.h"

namespace fv {

// In the CleanUp view and back.
static void tidy(bool begins) {
  bool changed = false;
  for (const BarRef& bar : bars().all) {
    const std::uint32_t before = bar->flags;
    if (begins && bar->is(BarFlags::Shown) && bar->is(BarFlags::HiddenWhenTidy)) {
      bar->flags = (bar->flags | BarFlags::ComesBack) & ~BarFlags::Shown;
    } else if (!begins && bar->is(BarFlags::ComesBack)) {
      bar->flags = (bar->flags | BarFlags::Shown) & ~BarFlags::ComesBack;
    }
    changed |= bar->flags != before;
  }
  if (changed) RelayoutFrame();
}

static void refreshText(int item) { item == ItemType::Hint ? refreshHint() : noteOldBars(); }

// All that may be old is looked at in `refresh`, whichever item it is.
static void noteOld(int) { noteOldBars(); }

void connectBars() {
  BarHost& host = barHost();
  host.loadAll = [](const Window& window) { createBars(window); };
  host.save = [] { saveBars(BarOwner::Main); };
  host.destroyAll = [] { destroyBars(); };
  host.resetAll = [] { RelayoutFrame(); };
  host.freeArea = [](Rect& area) {
    ++area.top;  // the line that ends the menu bar
    layOutBars(area);
  };
  host.list = [](MenuItems& items) { listBars(items); };
  host.toggle = ToggleBar;
  host.cleanUp = tidy;
  host.isInTheWay = [](int bar) { return barOf(bar) && barOf(bar)->is(BarFlags::HiddenWhenTidy); };
  host.setInTheWay = [](int bar, bool hidden) {
    if (const BarRef found = barOf(bar))
      hidden ? found->flags |= BarFlags::HiddenWhenTidy : found->flags &= ~BarFlags::HiddenWhenTidy;
  };
  host.option = [](int option) { return bars().has(option); };
  host.setOption = [](int option, bool on) { on ? bars().options |= option : bars().options &= ~option; };
  host.refreshText = refreshText;
  host.refillLists = host.selectionChanged = host.updateStates = noteOld;
  host.refresh = refreshBars;
  host.hasPendingEdit = isTypingValue;
  host.applyEdits = [] { applyTypedValues(); };
  host.forgetEdits = forgetTypedValues;
  host.changeItem = [](int command) { changeFieldOfMenu(command - FirstValueCommand + FirstValueItem); };
  host.cancelDrag = cancelDragOfBars;
  host.isPointerOverPortfolio = isPointerOverPortfolio;
  host.dropOnPortfolio = dropOnPortfolio;
  addMarkCommands();
  addBarCommands();
  addDesignCommands();
  registerCustomize();
  registerToolbarDialogs();
  geometryBoxes().control = typedField;
}

}  // namespace fv
