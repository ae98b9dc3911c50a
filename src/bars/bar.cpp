#include "bars/bar.h"

#include <algorithm>
#include <charconv>

#include "bars/editor_bars.h"
#include "model/edit_state.h"
#include "shared/resource_tables.h"

namespace fv {

Bars& bars() { return session().part<Bars>(); }
EditorBars& editorBars() { return session().part<EditorBars>(); }

BarRef barOf(BarSlot slot) {
  const auto found = std::ranges::find_if(bars().all, [slot](const BarRef& bar) { return bar->slot == slot; });
  return found == bars().all.end() ? nullptr : *found;
}

BarRef barOf(int id) {
  const auto found = std::ranges::find_if(bars().all, [id](const BarRef& bar) { return bar->id == id; });
  return found == bars().all.end() ? nullptr : *found;
}

static int takeNumber(std::string_view& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(std::size_t(end - text.data()));
  return number;
}

static std::vector<BarItem> itemsOf(std::string_view text) {
  std::vector<BarItem> items;
  bool begins = false;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find(' '), text.size());
    std::string_view word = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (word == "|") {
      begins = true;
      continue;
    }
    if (word.starts_with('W')) {
      if (!viewWords().webPublishing()) continue;
      word.remove_prefix(1);
    }
    BarItem item{.type = takeNumber(word), .gap = begins};
    begins = false;
    int count = 1;
    while (!word.empty()) {
      const bool isValue = word.front() == '=';
      word.remove_prefix(1);
      (isValue ? item.value : count) = takeNumber(word);
    }
    for (; count > 0; --count, item.gap = 0) items.push_back(item);
  }
  return items;
}

std::vector<BarRef> firstBars(BarOwner owner) {
  const int firstId = 100 + 100 * int(owner);
  std::vector<BarRef> all;
  for (const ToolbarRow& row : toolbarRows) {
    if (BarOwner(row.owner) != owner) continue;
    if (all.empty() || all.back()->title != row.title) {
      const BarRef bar = std::make_shared<Bar>();
      bar->owner = owner;
      bar->slot = BarSlot(row.slot);
      bar->id = firstId + int(all.size());
      bar->title = row.title;
      bar->side = DockSide(row.side);
      bar->row = row.row;
      bar->flags = row.flags;
      all.push_back(bar);
    }
    all.back()->sets.push_back({row.contexts, itemsOf(row.items)});
  }
  return all;
}

}  // namespace fv
