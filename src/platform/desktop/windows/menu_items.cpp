#include <algorithm>

#include "platform/desktop/windows/menu.h"

namespace fv {
namespace {

template <class Change>
int changeAll(MenuItems& items, int id, const Change& change) {
  int count = 0;
  for (MenuItem& item : items) {
    if (item.id == id && !item.isSeparator()) {
      change(item);
      ++count;
    }
    count += changeAll(item.children, id, change);
  }
  return count;
}

}  // namespace

MenuItem menuSeparator() { return {}; }

MenuItem subMenu(std::string text, MenuItems children, int id) {
  MenuItem item;
  item.text = std::move(text);
  item.id = id;
  item.popup = true;
  item.children = std::move(children);
  return item;
}

std::string menuLabel(std::string_view text) { return std::string(text.substr(0, text.find_first_of("\t\b"))); }

std::string menuShortcut(std::string_view text) {
  const std::size_t column = text.find_first_of("\t\b");
  return column == std::string_view::npos ? std::string() : std::string(text.substr(column + 1));
}

const MenuItem* findMenuItem(const MenuItems& items, int id) {
  for (const MenuItem& item : items) {
    if (item.id == id && !item.isSeparator()) return &item;
    if (const MenuItem* below = findMenuItem(item.children, id)) return below;
  }
  return nullptr;
}

int enableMenuItem(MenuItems& items, int id, bool enabled) {
  return changeAll(items, id, [&](MenuItem& item) { item.enabled = enabled; });
}

int checkMenuItem(MenuItems& items, int id, bool checked) {
  return changeAll(items, id, [&](MenuItem& item) { item.checked = checked; });
}

void dropIdleSeparators(MenuItems& items) {
  MenuItems kept;
  for (MenuItem& item : items) {
    if (item.isSeparator() && (kept.empty() || kept.back().isSeparator())) continue;
    dropIdleSeparators(item.children);
    kept.push_back(std::move(item));
  }
  if (!kept.empty() && kept.back().isSeparator()) kept.pop_back();
  items = std::move(kept);
}

}  // namespace fv
