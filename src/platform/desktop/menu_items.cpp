#include <algorithm>

#include "platform/desktop/menu.h"

namespace fv {
namespace {

struct Place {
  MenuItems* items = nullptr;
  std::size_t index = 0;
  explicit operator bool() const { return items; }
  MenuItem& item() const { return (*items)[index]; }
};

Place findPlace(MenuItems& items, int id) {
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (items[i].id == id && !items[i].isSeparator()) return {&items, i};
    if (const Place below = findPlace(items[i].children, id)) return below;
  }
  return {};
}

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

int countItems(const MenuItems& items, int id) {
  int count = 0;
  for (const MenuItem& item : items)
    count += (item.id == id && !item.isSeparator() ? 1 : 0) + countItems(item.children, id);
  return count;
}

constexpr std::string_view Dots = "...";

// Puts the dots that promise a dialog before the shortcut, or takes them away.
std::string withDots(std::string_view text, bool dots) {
  std::string label = menuLabel(text);
  const std::string rest(text.substr(label.size()));
  const bool has = label.ends_with(Dots);
  if (has && !dots) label.resize(label.size() - Dots.size());
  if (!has && dots) label += Dots;
  return label + rest;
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

MenuItem* findMenuItem(MenuItems& items, int id) {
  const Place place = findPlace(items, id);
  return place ? &place.item() : nullptr;
}

const MenuItem* findMenuItem(const MenuItems& items, int id) { return findMenuItem(const_cast<MenuItems&>(items), id); }

int findSubMenu(const MenuItems& items, int id, int occurrence) {
  for (std::size_t i = 0; i < items.size(); ++i) {
    occurrence -= countItems(items[i].children, id);
    if (occurrence < 1) return int(i);
  }
  return -1;
}

int enableMenuItem(MenuItems& items, int id, bool enabled) {
  return changeAll(items, id, [&](MenuItem& item) { item.enabled = enabled; });
}

int checkMenuItem(MenuItems& items, int id, bool checked) {
  return changeAll(items, id, [&](MenuItem& item) { item.checked = checked; });
}

bool setMenuText(MenuItems& items, int id, std::string_view text) {
  return changeAll(items, id, [&](MenuItem& item) { item.text = text; }) > 0;
}

bool insertMenuItem(MenuItems& items, int beforeId, MenuItem item) {
  const Place place = findPlace(items, beforeId);
  if (!place) {
    items.push_back(std::move(item));
    return false;
  }
  place.items->insert(place.items->begin() + std::ptrdiff_t(place.index), std::move(item));
  return true;
}

bool deleteMenuItem(MenuItems& items, int id) {
  const Place place = findPlace(items, id);
  if (place) place.items->erase(place.items->begin() + std::ptrdiff_t(place.index));
  return bool(place);
}

bool swapForSubMenu(MenuItems& items, int id, MenuItems children, int newId) {
  const Place place = findPlace(items, id);
  if (place) place.item() = subMenu(withDots(place.item().text, false), std::move(children), newId);
  return bool(place);
}

bool swapForCommand(MenuItems& items, int id, int newId) {
  const Place place = findPlace(items, id);
  if (!place) return false;
  MenuItem command;
  command.text = withDots(place.item().text, true);
  command.id = newId;
  place.item() = std::move(command);
  return true;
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
