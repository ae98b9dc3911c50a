#include "bars/customize.h"

#include <algorithm>
#include <utility>

#include "bars/bar_items.h"
#include "bars/bar_mouse.h"
#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/dock_layout.h"
#include "bars/item_drag.h"
#include "bars/item_sizes.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/window/status_line.h"
#include "platform/desktop/windows/pointer.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/resource_tables.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

enum Item { Categories = 101, Commands = 102, WithText = 103, Samples = 106, Description = 500 };
constexpr int FirstCategoryText = 15000, AllCommands = -1;

struct Customizing {
  Dialog dialog;
  BarOwner owner = BarOwner::Main;
  BarRef samples;
  BarRef bar;  // of the selected item
  std::size_t item = 0;
};
Customizing& customizing() { return session().part<Customizing>(); }

bool isOffered(const BarItemRow& row) {
  const int host = customizing().owner == BarOwner::Main ? 1 : 2;
  return row.category >= 0 && (row.hostMask & host) && !isMissing(row.typeId);
}

void fillCategories(const Control& list) {
  std::vector<int> categories;
  for (const BarItemRow& row : barItemRows) {
    if (isOffered(row)) categories.push_back(row.category);
  }
  std::ranges::sort(categories);
  categories.erase(std::ranges::unique(categories).begin(), categories.end());
  for (const int category : categories) list.add(textBeforeHash(LoadStringRes(FirstCategoryText + category)), category);
  list.add(LoadStringRes(StringId::AllCommands), AllCommands);
  list.select(0);
}

void fillCommands(const Control& list) {
  if (list.count() > 0) return;
  for (const BarItemRow& row : barItemRows) {
    const std::string name = isOffered(row) ? GetBarItemText(row.typeId, ItemText::Tooltip) : std::string();
    if (!name.empty()) list.add(name, row.typeId);
  }
}

void describe(int type) {
  customizing().dialog.item(Description).setText(type ? GetBarItemText(type, ItemText::Description) : std::string());
}

void showCategory(int category) {
  Customizing& now = customizing();
  std::vector<BarItem>& items = now.samples->items();
  items.clear();
  for (const BarItemRow& row : barItemRows) {
    if (isOffered(row) && row.category == category) items.push_back({.type = row.typeId});
  }
  now.bar = nullptr;
  describe(0);
  const bool all = category == AllCommands;
  if (all) fillCommands(now.dialog.item(Commands));
  now.dialog.item(Samples).show(!all);
  now.dialog.item(Commands).show(all);
  now.dialog.item(WithText).show(all);
  placeItems(*now.samples);
}

bool open(const Dialog& dialog) {
  endCustomizing();  // there is one at a time
  Customizing& now = customizing();
  now.dialog = dialog;
  now.owner = ownerInUse();
  now.samples = std::make_shared<Bar>();
  now.samples->owner = now.owner;
  now.samples->flags = BarFlags::Sample | BarFlags::Shown;
  now.samples->canvas = createCanvasIn(dialog, Samples, {});
  now.samples->canvas.setHandlers(barHandlers(now.samples));
  fillCategories(dialog.item(Categories));
  showCategory(int(dialog.item(Categories).data(0)));
  relayoutBars(now.owner);
  return true;
}

// Of the list of all commands, made into a button.
void dragCommand(const Dialog& dialog) {
  Customizing& now = customizing();
  const Control list = dialog.item(Commands);
  if (list.selected() < 0) return;
  const bool withText = dialog.item(WithText).checked() == 1;
  now.samples->items() = {
      {.type = int(list.data(list.selected())), .flags = withText ? std::uint32_t(BarItem::ShowsText) : 0}};
  // Some canvas has to have the mouse, and the samples are hidden.
  for (const DockSide side : {DockSide::Top, DockSide::Bottom, DockSide::Left, DockSide::Right}) {
    const Canvas hand = dockArea(now.owner, side);
    if (hand.isShown()) return BeginItemDrag(now.samples, 0, hand, hand.fromScreen(pointerPosition()));
  }
}

bool handleMouse(const Dialog& dialog, const MouseEvent& event) {
  const Control list = dialog.item(Commands);
  const bool drags = event.action == MouseAction::Move && event.isDown(MouseButton::Left) && list.isVisible() &&
                     list.rect().contains(event.position);
  if (drags) dragCommand(dialog);
  return drags;
}

void handleCommand(const Dialog& dialog, int id, int notification) {
  if (id == DialogCancel && notification == Clicked && cancelItemDrag()) return;
  if ((id == DialogOk || id == DialogCancel) && notification == Clicked) return dialog.close(id);
  const Control list = dialog.item(id);
  if (notification != Chosen || list.selected() < 0) return;
  if (id == Categories) showCategory(int(list.data(list.selected())));
  if (id == Commands) describe(int(list.data(list.selected())));
}

void leave() {
  cancelItemDrag();
  const BarOwner owner = std::exchange(customizing(), {}).owner;
  const std::vector<BarRef> all = bars().all;
  for (const BarRef& bar : all) {
    if (isLeftEmpty(*bar)) destroyBar(bar);
  }
  noteOldBars();
  relayoutBars(owner);
}

}  // namespace

void registerCustomize() {
  registerDialogs({DialogId::Customize},
                  {.opening = open, .command = handleCommand, .mouse = handleMouse, .closed = [](const Dialog& dialog) {
                     if (customizing().dialog == dialog) leave();
                   }});
}

void showCustomize() {
  if (ownerInUse() == BarOwner::Main) return void(DispatchMenuCommand(CommandId::Customize));
  CreateModelessDialog(dockArea(BarOwner::StoryEditor, DockSide::Top).window(), numberOf(DialogId::Customize));
}

void endCustomizing() {
  const Dialog dialog = customizing().dialog;
  if (!dialog) return;
  leave();  // the dialog itself goes a moment later
  dialog.close(DialogCancel);
}

bool isCustomizing(BarOwner owner) { return customizing().dialog && customizing().owner == owner; }

bool isOverCustomize(Point screen) {
  if (!customizing().dialog) return false;
  const Canvas inside = customizing().samples->canvas;
  return customizing().dialog.window().place().contains(screen) && inside;
}

void selectForCustomizing(const BarRef& bar, std::size_t item) {
  Customizing& now = customizing();
  if (!now.dialog || item >= bar->items().size()) return;
  if (now.bar) now.bar->canvas.invalidate();
  now.bar = bar;
  now.item = item;
  bar->canvas.invalidate();
  describe(bar->items()[item].type);
}

bool isSelectedForCustomizing(const Bar& bar, std::size_t item) {
  return customizing().bar.get() == &bar && customizing().item == item;
}

}  // namespace fv
