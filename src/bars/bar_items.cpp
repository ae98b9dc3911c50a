#include "bars/bar_items.h"

#include <algorithm>

#include "bars/bar_window.h"
#include "platform/desktop/dialogs/hosted_controls.h"

namespace fv {

void InsertBarItem(Bar& bar, std::size_t place, BarItem item) {
  std::vector<BarItem>& items = bar.items();
  item.rect = {};
  item.control = {};
  item.panel = {};
  item.gap = std::clamp(item.gap, 0, 5);
  items.insert(items.begin() + std::ptrdiff_t(std::min(place, items.size())), item);
}

bool DeleteBarItem(const BarRef& bar, std::size_t place) {
  std::vector<BarItem>& items = bar->items();
  if (place >= items.size()) return true;
  const BarItem gone = items[place];
  items.erase(items.begin() + std::ptrdiff_t(place));
  if (gone.gap && place < items.size()) items[place].gap = std::max(items[place].gap, 1);
  if (gone.control) destroyHosted(gone.control);
  gone.panel.destroy();
  if (!items.empty() || bar->sets.size() > 1) return true;
  destroyBar(bar);
  return false;
}

std::size_t BarItemFromPoint(const Bar& bar, Point point) {
  const std::vector<BarItem>& items = bar.items();
  const auto isBehind = [&](std::size_t i) {
    const Rect& rect = items[i].rect;
    const bool alone = std::ranges::none_of(items, [&rect](const BarItem& other) {
      return !other.rect.empty() && other.rect != rect && other.rect.top < rect.bottom && other.rect.bottom > rect.top;
    });
    if (alone) return point.y < (rect.top + rect.bottom) / 2;
    return point.y < rect.top || (point.y < rect.bottom && point.x < (rect.left + rect.right) / 2);
  };
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (!items[i].rect.empty() && isBehind(i)) return i;
  }
  return items.size();
}

bool isLeftEmpty(const Bar& bar) { return bar.slot == BarSlot::None && bar.sets.size() == 1 && bar.items().empty(); }

bool canChangeItems(const Bar& bar) {
  using enum BarSlot;
  static constexpr BarSlot Fixed[] = {Colors, Insert, QuickHelp, BarList};
  return std::ranges::count(Fixed, bar.slot) == 0;
}

}  // namespace fv
