#include "ftppublish/item_layout.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "platform/desktop/look/theme.h"

namespace fv::ftppublish {

namespace {

constexpr int LargeCellWidth = 116, SmallCellWidth = 212;
constexpr int GrabReach = 4;

}  // namespace

// At an interface font of 13; what is written in them grows with it.
ItemLayout::ItemLayout() : columns{240, 84, 170, 140} {
  const double factor = theme().fontSize / 13;
  for (int& width : columns) width = int(width * factor);
}

int ItemLayout::headerHeight() const { return view == ItemView::Details ? theme().measures.menuBar : 0; }

Size ItemLayout::cell() const {
  const int row = theme().measures.row - theme().measures.unit;
  switch (view) {
    case ItemView::Details:
      return {std::max(shown.width, std::accumulate(columns.begin(), columns.end(), 0)), row};
    case ItemView::LargeIcons:
      return {LargeCellWidth, LargeIcon + row + 4 * theme().measures.unit};
    default:
      return {SmallCellWidth, row};
  }
}

int ItemLayout::perLine() const {
  if (view == ItemView::Details) return 1;
  return std::max(1, view == ItemView::List ? shown.height / cell().height : shown.width / cell().width);
}

Size ItemLayout::content() const {
  const int lines = (count + perLine() - 1) / perLine();
  const Size one = cell();
  if (view == ItemView::List) return {lines * one.width, std::min(count, perLine()) * one.height};
  return {perLine() * one.width, lines * one.height};
}

Rect ItemLayout::placeOf(int index) const {
  const Size one = cell();
  const int line = index / perLine(), inLine = index % perLine();
  const Point corner = view == ItemView::List ? Point{line * one.width, inLine * one.height}
                                              : Point{inLine * one.width, line * one.height};
  return {corner.x, corner.y, corner.x + one.width, corner.y + one.height};
}

int ItemLayout::itemAt(Point p) const {
  const Size one = cell();
  if (p.x < 0 || p.y < 0) return -1;
  const int column = p.x / one.width, row = p.y / one.height;
  const int inLine = view == ItemView::List ? row : column, line = view == ItemView::List ? column : row;
  const int index = line * perLine() + inLine;
  return inLine < perLine() && index < count ? index : -1;
}

int ItemLayout::itemBeside(int index, Key key) const {
  const bool sideways = view == ItemView::List;
  const int along = sideways ? shown.width / cell().width : (shown.height - headerHeight()) / cell().height;
  const int page = std::max(1, along - 1) * perLine();
  int step = 0;
  if (key == Key::Left || key == Key::Right) step = sideways ? perLine() : view == ItemView::Details ? 0 : 1;
  if (key == Key::Up || key == Key::Down) step = sideways ? 1 : perLine();
  if (key == Key::PageUp || key == Key::PageDown) step = page;
  if (key == Key::Home || key == Key::End) step = count;
  const bool back = key == Key::Left || key == Key::Up || key == Key::PageUp || key == Key::Home;
  const int wanted = back ? index - step : index + step;
  const bool isArrow = key == Key::Left || key == Key::Right || key == Key::Up || key == Key::Down;
  if (isArrow && (wanted < 0 || wanted >= count)) return index;
  return std::clamp(wanted, 0, std::max(0, count - 1));
}

Rect ItemLayout::columnPlace(ItemColumn column) const {
  const int left = std::accumulate(columns.begin(), columns.begin() + int(column), 0);
  return {left, 0, left + columns[std::size_t(column)], headerHeight()};
}

int ItemLayout::columnEndAt(int x) const {
  for (int i = ItemColumns - 1; i >= 0; --i)
    if (std::abs(columnPlace(ItemColumn(i)).right - x) <= GrabReach) return i;
  return -1;
}

}  // namespace fv::ftppublish
