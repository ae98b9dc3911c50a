#include "bars/item_layout.h"

#include <algorithm>

#include "platform/desktop/theme.h"
#include "shared/resource_tables.h"

namespace fv {

namespace {

enum TypeFlag : std::uint32_t { HasControl = 0x400, HasValueIcon = 0x4000 };
constexpr int Colors = 508, Shades = 527, EarlierColors = 126, LaterColors = 127, PointSize = 600, LineKind = 653;

bool isSwatch(int type) { return type == Colors || type == Shades; }
bool hasControl(const BarItem& item) {
  const BarItemRow* row = findBarItemRow(item.type);
  return row && row->flags & HasControl;
}

// Rows count in tenths of a button, and with room for an icon that fields of the context bar do without.
int fieldWidth(const Bar& bar, const BarItemRow& row) {
  int tenths = row.widthTenths;
  if (bar.slot != BarSlot::Context) return theme().measures.button * tenths / 10;
  if (row.flags & HasValueIcon) tenths -= 10;
  const int width = theme().measures.button * tenths / 10;
  return row.typeId == PointSize  ? theme().measures.button * tenths * 5 / 40
         : row.typeId == LineKind ? width * 3 / 2
                                  : width;
}

}  // namespace

Size barItemSize(const Bar& bar, const BarItem& item) {
  const Measures& m = theme().measures;
  const BarItemRow* row = findBarItemRow(item.type);
  if (!row) return {};
  if (isSwatch(item.type)) return {m.swatchWidth, m.swatchHeight};
  if (item.type == EarlierColors || item.type == LaterColors) return {m.button, m.swatchWidth};
  if (row->flags & HasControl) return {fieldWidth(bar, *row), m.barField};
  return {m.button * row->widthTenths / 10, m.button};
}

// As many colors as fit; what stands behind them keeps its room.
static int roomForColors(const Bar& bar, int length) {
  const Measures& m = theme().measures;
  int behind = 0;
  for (const BarItem& item : bar.items()) {
    if (item.type == Colors) continue;
    behind += isSwatch(item.type) ? m.swatchStep : barItemSize(bar, item).height;
    if (item.gap) behind += m.separator;
  }
  return std::max(0, (length - behind) / m.swatchStep);
}

static void fitColors(Bar& bar, int length) {
  std::vector<BarItem>& items = bar.items();
  const auto first = std::ranges::find(items, int(Colors), &BarItem::type);
  if (first == items.end()) return;
  const BarItem color = *first;
  const auto place = first - items.begin();
  std::erase_if(items, [](const BarItem& item) { return item.type == Colors; });
  items.insert(items.begin() + place, std::size_t(std::max(1, roomForColors(bar, length))), color);
}

void layOutItems(Bar& bar, Size area) {
  const Measures& m = theme().measures;
  const bool upright = isUpright(bar.side);
  const int length = upright ? area.height : area.width, across = upright ? area.width : area.height;
  if (bar.slot == BarSlot::Colors) fitColors(bar, length - 2 * m.dockGapAcross);
  int at = upright ? m.dockGapAcross : m.dockGapAlong;
  bool afterField = false;
  for (BarItem& item : bar.items()) {
    const Size size = barItemSize(bar, item);
    const bool first = &item == &bar.items().front(), field = hasControl(item);
    if (!first && item.gap) at += m.separator;
    if (!first && (field || afterField) && !item.gap) at += m.barFieldGap;
    const int own = upright ? size.height : size.width, side = (across - (upright ? size.width : size.height)) / 2;
    item.rect = upright ? Rect{side, at, side + size.width, at + size.height}
                        : Rect{at, side, at + size.width, side + size.height};
    at += isSwatch(item.type) ? m.swatchStep : own;
    if (at > length) item.rect = {};
    afterField = field;
  }
}

std::vector<Rect> separatorsOf(const Bar& bar) {
  const int gap = theme().measures.separator;
  std::vector<Rect> rooms;
  const std::vector<BarItem>& items = bar.items();
  for (std::size_t i = 1; i < items.size(); ++i) {
    const Rect& rect = items[i].rect;
    if (!items[i].gap || rect.empty()) continue;
    rooms.push_back(isUpright(bar.side) ? Rect{rect.left, rect.top - gap, rect.right, rect.top}
                                        : Rect{rect.left - gap, rect.top, rect.left, rect.bottom});
  }
  return rooms;
}

}  // namespace fv
