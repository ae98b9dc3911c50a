#include "bars/toolbar_dialogs.h"

#include <algorithm>

#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/customize.h"
#include "bars/dock_layout.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

enum Item {
  Rename = 3,
  New = 4,
  Delete = 5,
  Customize = 6,
  NameField = 100,
  List = 101,
  Labels = 102,
  Gaps = 103,
  Large = 104,
  OldName = 65531
};
constexpr int LongestName = 29;

struct OptionBox {
  int box;
  int option;
};
constexpr OptionBox OptionBoxes[] = {
    {Labels, BarOption::GroupLabels}, {Gaps, BarOption::KeepsGaps}, {Large, BarOption::LargeButtons}};

// What the small dialogs are asked, and answer.
struct NameRequest {
  std::string name;
  std::vector<std::string> taken;
};
NameRequest& nameRequest() { return session().part<NameRequest>(); }

// ---- The name of a toolbar

bool openName(const Dialog& dialog) {
  const std::string& name = nameRequest().name;
  dialog.item(OldName).setText(name);
  const Control field = dialog.item(NameField);
  field.limitText(LongestName);
  field.setText(name);
  field.selectText();
  return true;
}

void takeName(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  if (id == DialogCancel) return dialog.close(DialogCancel);
  NameRequest& request = nameRequest();
  const Control field = dialog.item(NameField);
  const std::string name = field.text();
  if (name.find_first_not_of(' ') == std::string::npos) return;
  if (!sameText(name, request.name) &&
      std::ranges::any_of(request.taken, [&name](const std::string& other) { return sameText(name, other); })) {
    ShowMessageId(StringId::ToolbarAlreadyExistsName, BoxOk | BoxStop, {}, dialog.window());
    field.focus();
    field.selectText();
    return;
  }
  request.name = name;
  dialog.close(DialogOk);
}

// ---- The page

// Names and deletions wait for the OK of the sheet.
struct Entry {
  int bar;
  std::string name;
  bool deleted = false;
};
struct ToolbarsPage {
  std::vector<Entry> entries;
};

Entry* chosenEntry(const Dialog& page) {
  const Control list = page.item(List);
  const int row = list.current();
  if (row < 0) return nullptr;
  std::vector<Entry>& entries = dialogState<ToolbarsPage>(page).entries;
  const auto found = std::ranges::find(entries, int(list.data(row)), &Entry::bar);
  return found == entries.end() ? nullptr : &*found;
}

bool askName(const Dialog& page, DialogId dialog, std::string& name) {
  NameRequest& request = nameRequest();
  request = {.name = name};
  for (const BarRef& bar : bars().all) {
    const std::vector<Entry>& entries = dialogState<ToolbarsPage>(page).entries;
    const auto entry = std::ranges::find(entries, bar->id, &Entry::bar);
    request.taken.push_back(entry == entries.end() ? bar->title : entry->name);
  }
  if (RunModalDialog(page.window(), dialog) != DialogOk) return false;
  name = request.name;
  return true;
}

void showEntry(const Control& list, const Entry& entry, bool ticked) {
  const int row = list.add(entry.name, entry.bar);
  list.setSelected(row, ticked);
  list.select(row);
}

bool openPage(const Dialog& page) {
  for (const OptionBox& option : OptionBoxes) page.item(option.box).check(bars().has(option.option));
  const Control list = page.item(List);
  list.setName(describeDialog(page.id()).caption);
  for (const BarRef& bar : bars().all) {
    if (bar->owner != ownerInUse() || bar->is(BarFlags::NotListed)) continue;
    dialogState<ToolbarsPage>(page).entries.push_back({bar->id, bar->title});
    list.setSelected(list.add(bar->title, bar->id), bar->is(BarFlags::Shown));
  }
  list.setTop(0);
  return true;
}

void renameEntry(const Dialog& page) {
  Entry* entry = chosenEntry(page);
  if (!entry || !askName(page, DialogId::RenameToolbar, entry->name)) return;
  const Control list = page.item(List);
  const bool ticked = list.isSelected(list.current());
  list.remove(list.current());
  showEntry(list, *entry, ticked);
  list.focus();
}

void deleteEntry(const Dialog& page) {
  Entry* entry = chosenEntry(page);
  if (!entry) return;
  const std::string question = formatText(StringId::SureDeleteToolbar, {entry->name});
  if (ShowMessageBox(question, BoxYesNo | BoxQuestion, {}, page.window()) != BoxAnswer::Yes) return;
  entry->deleted = true;
  const Control list = page.item(List);
  const int row = list.current();
  list.remove(row);
  if (list.count() > 0) list.select(std::min(row, list.count() - 1));
  list.focus();
}

// Buttons come from the dialog that follows when this one is closed.
void customize(const Dialog& page) {
  post(showCustomize);
  page.sheet().press(SheetOk);
}

void makeToolbar(const Dialog& page) {
  static constexpr int Inset = 5;
  std::string name;
  if (!askName(page, DialogId::CreateToolbar, name)) return;
  const BarOwner owner = ownerInUse();
  const Rect free = barArea(owner).free;
  const Point corner = dockArea(owner, DockSide::Top).parent().toScreen({free.left + Inset, free.top + Inset});
  const BarRef bar = std::make_shared<Bar>();
  bar->owner = owner;
  bar->title = name;
  bar->flags = BarFlags::Shown;
  bar->floating = {corner.x, corner.y, corner.x + 1, corner.y + 1};
  addBar(bar);
  relayoutBars(owner);
  std::vector<Entry>& entries = dialogState<ToolbarsPage>(page).entries;
  entries.push_back({bar->id, name});
  showEntry(page.item(List), entries.back(), true);
  customize(page);
}

void commandPage(const Dialog& page, int id, int notification) {
  if (notification != Clicked) return;
  if (id == Rename) renameEntry(page);
  if (id == New) makeToolbar(page);
  if (id == Delete) deleteEntry(page);
  if (id == Customize) customize(page);
}

void apply(const Dialog& page) {
  const LayoutPause pause;
  const Control list = page.item(List);
  for (int row = 0; row < list.count(); ++row) {
    const BarRef bar = barOf(int(list.data(row)));
    if (bar && bar->is(BarFlags::Shown) != list.isSelected(row)) ToggleBar(bar->id);
  }
  for (const Entry& entry : dialogState<ToolbarsPage>(page).entries) {
    const BarRef bar = barOf(entry.bar);
    if (!bar) continue;
    bar->title = entry.name;
    bar->canvas.setName(bar->title);
    if (!entry.deleted) continue;
    // Those with a purpose of their own could not be made again.
    bar->slot == BarSlot::None ? destroyBar(bar) : showBar(*bar, false);
  }
  for (const OptionBox& option : OptionBoxes) {
    const bool wanted = page.item(option.box).checked() == 1;
    if (bars().has(option.option) != wanted) bars().options ^= option.option;
  }
  noteOldBars();
  relayoutBars(BarOwner::Main);
  if (ownerInUse() != BarOwner::Main) relayoutBars(ownerInUse());
}

int notifyPage(const Dialog& page, int notification) {
  if (notification == PageApply) apply(page);
  return 0;
}

}  // namespace

void registerToolbarDialogs() {
  registerDialogs({DialogId::ToolbarsPage}, {.opening = openPage, .command = commandPage, .page = notifyPage});
  registerDialogs({DialogId::RenameToolbar, DialogId::CreateToolbar}, {.opening = openName, .command = takeName});
}

}  // namespace fv
