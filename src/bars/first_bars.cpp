#include "bars/first_bars.h"

#include <algorithm>
#include <charconv>

#include "model/view_words.h"
#include "shared/resource_tables.h"

namespace fv {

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
  std::vector<BarRef> all;
  int row = 0;
  for (const ToolbarRow& made : toolbarRows) {
    if (BarOwner(made.owner) != owner) continue;
    if (all.empty() || all.back()->title != made.title) {
      const BarRef bar = std::make_shared<Bar>();
      bar->owner = owner;
      bar->slot = BarSlot(made.slot);
      bar->title = made.title;
      bar->side = DockSide(made.side);
      bar->rowBreak = all.empty() || all.back()->side != bar->side || row != made.row;
      bar->flags = made.flags;
      bar->sets.clear();
      row = made.row;
      all.push_back(bar);
    }
    all.back()->sets.push_back({made.contexts, itemsOf(made.items)});
  }
  return all;
}

}  // namespace fv
