#include "bars/message_hub.h"

#include "bars/bar_window.h"
#include "bars/item_presses.h"
#include "bars/value_fields.h"
#include "frame/bar_messages.h"
#include "frame/frame_hooks.h"
#include "frame/main_window.h"
#include "frame/recent_files.h"
#include "platform/desktop/menu.h"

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

std::intptr_t answerForBars(int message, std::intptr_t argument, void* pointer) {
  static constexpr int Tooltips = 8, HelpfulPointers = 32;
  switch (message) {
    case BarLoadAll:
      createBars(*static_cast<Window*>(pointer));
      return 1;
    case BarDestroyAll:
      destroyBars();
      return 1;
    case BarFreeArea:
      layOutBars(*static_cast<Rect*>(pointer));
      return 1;
    case BarList:
      listBars(*static_cast<MenuItems*>(pointer));
      return 1;
    case BarToggle:
      toggle(int(argument));
      return 1;
    case BarCleanUp:
      tidy(argument == 1);
      return 1;
    case BarResetAll:  // Web pages have other tools
      rebuild();
      return 1;
    case BarOptions:
      return (argument & (Tooltips | HelpfulPointers)) != 0;
    case BarSetChecked:
    case BarRefillLists:
    case BarSelectionChanged:
    case BarUpdateStates:
    case BarRefreshControls:
    case BarRefreshText:
      noteOldBars();
      return 0;
    default:
      return 0;
  }
}

void connectBars() {
  frameHooks().refreshBars = refreshBars;
  frameHooks().applyBarEdits = [] { applyTypedValues(); };
  addMarkCommands();
}

}  // namespace fv
