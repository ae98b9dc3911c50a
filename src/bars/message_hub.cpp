#include "bars/message_hub.h"

#include <algorithm>

#include "bars/bar_commands.h"
#include "bars/bar_file.h"
#include "bars/bar_keys.h"
#include "bars/bar_mouse.h"
#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/customize.h"
#include "bars/dock_layout.h"
#include "bars/fields/value_fields.h"
#include "bars/fields/value_setups.h"
#include "bars/item_presses.h"
#include "bars/portfolio/portfolio_bar.h"
#include "bars/portfolio/portfolio_dialogs.h"
#include "bars/toolbar_dialogs.h"
#include "frame/page/geometry_boxes.h"
#include "frame/window/main_window.h"
#include "model/view_words.h"
#include "shared/bar_host.h"
#include "shared/item_types.h"

namespace fv {

static bool holds(const Bar& bar, int type) { return std::ranges::count(bar.items(), type, &BarItem::type) > 0; }

// An object that is edited in its place speaks through the status line, and may have tools instead of the docked bars.
static bool servesInPlace(const Bar& bar) {
  const bool hasTools = viewWords().stateFlags & StateFlags::InPlaceBorder;
  return bar.slot == BarSlot::QuickHelp || holds(bar, ItemType::Hint) || (!hasTools && bar.side != DockSide::Floating);
}

// Pages that are shown as they print leave only the line whose page number leads back; the CleanUp view leaves more.
static bool isInTheWay(const Bar& bar) {
  const ViewWords& view = viewWords();
  if (bar.owner != BarOwner::Main) return false;
  if (view.showsPagesAlone()) return !holds(bar, ItemType::Page);
  if (view.stateFlags & StateFlags::ActiveInPlace && !servesInPlace(bar)) return true;
  return view.preferences & Preferences::CleanUpView && bar.is(BarFlags::HiddenWhenTidy);
}

// One of these views may end in the other.
static void tidy() {
  for (const BarRef& bar : bars().all) {
    if (bar->is(BarFlags::ComesBack)) bar->flags = (bar->flags | BarFlags::Shown) & ~BarFlags::ComesBack;
    if (bar->is(BarFlags::Shown) && isInTheWay(*bar)) {
      bar->flags = (bar->flags | BarFlags::ComesBack) & ~BarFlags::Shown;
    }
  }
  noteOldBars();
  RelayoutFrame();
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
  host.holdsLayout = [] {
    bars().layoutIsWanted |= bars().layoutWaits;
    return bars().layoutWaits;
  };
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
  host.goOn = goToNextBar;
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
