#include "bars/message_hub.h"

#include "bars/bar_window.h"
#include "bars/item_presses.h"
#include "bars/value_fields.h"
#include "frame/main_window.h"
#include "frame/recent_files.h"
#include "frame/status_line.h"
#include "platform/desktop/menu.h"
#include "shared/bar_host.h"

namespace fv {

static void listBars(MenuItems& items) {
  for (const BarRef& bar : bars().all) {
    if (bar->is(BarFlags::NotListed)) continue;
    items.push_back({.text = escapedForMenu(bar->title), .id = bar->id, .checked = bar->is(BarFlags::Shown)});
  }
}

static void toggle(int id) {
  const BarRef bar = barOf(id);
  if (!bar) return;
  const bool shown = !bar->is(BarFlags::Shown);
  showBar(*bar, shown);
  // Tools are of little use without what they need.
  if (const BarRef context = bar->slot == BarSlot::Tools ? barOf(BarSlot::Context) : nullptr) showBar(*context, shown);
}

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

static void rebuild() {
  std::vector<std::pair<std::string, std::uint32_t>> shown;
  for (const BarRef& bar : bars().all) shown.emplace_back(bar->title, bar->flags);
  destroyBars();
  createBars(mainWindowParts().window);
  for (const auto& [title, flags] : shown) {
    for (const BarRef& bar : bars().all) {
      if (bar->title == title) bar->flags = flags;
    }
  }
  RelayoutFrame();
}

static bool optionOf(int option) {
  static constexpr int Tooltips = 8, HelpfulPointers = 32;
  return (option & (Tooltips | HelpfulPointers)) != 0;
}

// All that may be old is looked at in `refresh`, whichever item it is.
static void noteOldText(int) {
  refreshStatusLine();
  noteOldBars();
}
static void noteOldList(int) { noteOldBars(); }

void connectBars() {
  BarHost& host = barHost();
  host.loadAll = [](const Window& window) {
    createStatusLine(window.content());
    createBars(window);
  };
  host.destroyAll = [] { destroyBars(); };
  host.resetAll = rebuild;
  host.freeArea = [](Rect& area) {
    ++area.top;  // the line that ends the menu bar
    placeStatusLine(area);
    layOutBars(area);
  };
  host.list = listBars;
  host.toggle = toggle;
  host.cleanUp = tidy;
  host.option = optionOf;
  host.refreshText = host.selectionChanged = host.updateStates = noteOldText;
  host.refillLists = noteOldList;
  host.refresh = refreshBars;
  host.hasPendingEdit = isTypingValue;
  host.applyEdits = [] { applyTypedValues(); };
  host.forgetEdits = forgetTypedValues;
  addMarkCommands();
}

}  // namespace fv
