/*
 * Works out where the items of a bar stand, together with its separators, group labels and full
 * size. Bars at the top or bottom get one row; those at the sides and floating ones get their
 * items broken into several. Both ways start from the pieces, the items that have a size, and
 * write their places back under the index of the item, so items without a place keep an empty one.
 * A length of 0 sets no limit. The functions at the end lay a bar out on trial, to find its size
 * or the number of colors that fit.
 */
#include "bars/item_layout.h"

#include <algorithm>
#include <limits>

#include "bars/item_sizes.h"
#include "platform/desktop/look/theme.h"
#include "shared/item_types.h"
#include "shared/resource_tables.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr int FirstGroupText = 15000;

// An item that is to be seen.
struct Piece {
  // Index in the items of the bar. It differs from the index among the pieces as soon as an item
  // without size was skipped.
  std::size_t item;
  int type;
  Size size;
  bool begins;  // a group
  std::string label;
};

// What stands above a group, "Category#Label" in the table.
std::string labelOf(const Bar& bar, int type) {
  const BarItemRow* row = findBarItemRow(type);
  const int label = !row ? -1 : bar.owner == BarOwner::Main ? row->mainGroupLabel : row->editorGroupLabel;
  return label < 0 ? std::string() : std::string(textBehindHash(LoadStringRes(FirstGroupText + label)));
}

// The first piece always begins a group. The gap of an item without size is not lost: it passes to
// the next piece that is seen.
std::vector<Piece> piecesOf(const Bar& bar, DockSide side) {
  const bool labelled = bars().has(BarOption::GroupLabels) && side != DockSide::Floating && !bar.is(BarFlags::Sample);
  std::vector<Piece> pieces;
  bool begins = true;
  for (std::size_t i = 0; i < bar.items().size(); ++i) {
    const BarItem& item = bar.items()[i];
    begins |= item.gap != 0;
    const Size size = GetBarItemSize(bar, item, side);
    if (size.width <= 0 || size.height <= 0) continue;
    pieces.push_back({i, item.type, size, begins, begins && labelled ? labelOf(bar, item.type) : std::string()});
    begins = false;
  }
  return pieces;
}

// Between two neighbors.
int gapBetween(const Piece& before, const Piece& piece) {
  const Measures& m = theme().measures;
  if (piece.begins) return m.separator;
  // The step counts from one swatch to the next, so the gap is what the swatch leaves of it: a
  // step of 20 and a height of 18 give 2.
  if (isSwatch(before.type) && isSwatch(piece.type)) return m.swatchStep - m.swatchHeight;
  return hasControl(before.type) || hasControl(piece.type) ? m.barFieldGap : 0;
}

// Those that take what the others leave of a dock.
bool fillsDock(int type, DockSide side) {
  // Previews fill any dock, Guide only an upright one, Hint and QuickHelp only one that is not
  // upright.
  if (type == ItemType::Previews) return side != DockSide::Floating;
  if (isUpright(side)) return type == ItemType::Guide;
  return side != DockSide::Floating && (type == ItemType::Hint || type == ItemType::QuickHelp);
}

// One label is enough to reserve the height; without any the items move up.
int labelHeight(const std::vector<Piece>& pieces) {
  const bool any = std::ranges::any_of(pieces, [](const Piece& piece) { return !piece.label.empty(); });
  return any ? theme().measures.groupLabel : 0;
}

// ---- Along the top or bottom of a window

BarLayout layOutRow(const Bar& bar, DockSide side, int length) {
  const Measures& m = theme().measures;
  const std::vector<Piece> pieces = piecesOf(bar, side);
  const int margin = bars().has(BarOption::LargeButtons) ? m.largeDockGapAlong : m.dockGapAlong;
  const int above = labelHeight(pieces);
  // What remains of the length after margins, items and gaps. It has to be known before the first
  // item is placed, and is negative if the items need more than there is.
  int highest = 0, free = length - 2 * margin;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    highest = std::max(highest, pieces[i].size.height);
    free -= pieces[i].size.width + (i > 0 ? gapBetween(pieces[i - 1], pieces[i]) : 0);
  }
  const bool isStatusLine =
      !pieces.empty() && std::ranges::all_of(pieces, [](const Piece& piece) { return isStatusText(piece.type); });
  // A bar of status texts alone is as flat as its highest text. Others have at least the height of
  // a button, and a gap on both sides.
  const int depth = isStatusLine ? highest : std::max(highest, barButton()) + 2 * m.dockGapAcross;

  BarLayout out;
  out.items.resize(bar.items().size());
  int x = margin;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const Piece& piece = pieces[i];
    const int gap = i > 0 ? gapBetween(pieces[i - 1], piece) : 0;
    int width = piece.size.width;
    // The first item that fills takes all that is free, and a second finds 0. With a length of
    // 400, margins of 10, other items of 200 and a Hint of 100, the 80 left over make it 180. If
    // too little is there, it shrinks, though not below a button.
    if (fillsDock(piece.type, side) && length > 0) width = std::max(m.button, width + std::exchange(free, 0));
    // Ends the loop, so whatever stands behind the first item without room is left out too, even
    // if it is narrower.
    if (length > 0 && x + gap + width > length) break;  // cut off at the end of the dock
    if (piece.begins && i > 0) out.separators.push_back({x, above, x + gap, above + depth});
    x += gap;
    const int top = above + (depth - piece.size.height) / 2;
    out.items[piece.item] = {x, top, x + width, top + piece.size.height};
    x += width;
    if (!piece.label.empty()) out.labels.push_back({{x - width, 0, x, above}, piece.label});
    // The label starts as wide as the first item of its group and grows with each further one
    // until the next label.
    if (!out.labels.empty()) out.labels.back().place.right = x;
  }
  out.size = {x + margin, above + depth};
  return out;
}

// ---- In rows, at the sides of a window and on floating bars

struct Row {
  // Indexes among the pieces; to is one behind the last.
  std::size_t from, to;
  int width = 0;
  int height = 0;
};

// Up, left, right and down stand around a middle.
constexpr int columnInCross(int type) { return type == ItemType::MoveLeft ? 0 : type == ItemType::MoveRight ? 2 : 1; }
// Relies on the numbers of the item types: whatever lies from MoveUp to MoveRight belongs to the
// cross.
constexpr bool isInCross(int type) { return type >= ItemType::MoveUp && type <= ItemType::MoveRight; }

bool needsNewRow(const Bar& bar, const Piece& before, const Piece& piece) {
  if (before.type == ItemType::Tabs || piece.type == ItemType::Tabs) return true;
  if (isValueIcon(bar, piece.type)) return true;  // with its slider
  // Of the cross, only MoveRight may stay in the row of the piece before it.
  return bar.slot == BarSlot::Properties && isInCross(piece.type) && piece.type != ItemType::MoveRight;
}

// Groups stay together where a row can hold them.
std::vector<Row> breakIntoRows(const Bar& bar, const std::vector<Piece>& pieces, int width) {
  // The bare widths up to the next group, without the gaps between them.
  const auto groupWidth = [&pieces](std::size_t from) {
    int sum = pieces[from].size.width;
    for (std::size_t i = from + 1; i < pieces.size() && !pieces[i].begins; ++i) sum += pieces[i].size.width;
    return sum;
  };
  std::vector<Row> rows;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const int own = pieces[i].size.width, gap = i > 0 ? gapBetween(pieces[i - 1], pieces[i]) : 0;
    const int group = pieces[i].begins ? groupWidth(i) : own;
    // A group that a whole row can hold counts in full, else only its first item. At width 100
    // with 60 taken, a gap of 8 and a group of 50 need 58, more than the 40 left, so the group
    // starts a row; a group of 120 is split instead.
    const int needed = gap + (group <= width ? group : own);
    // Compared with the difference, because the width may be the largest int and a sum could
    // overflow.
    if (i == 0 || needsNewRow(bar, pieces[i - 1], pieces[i]) || needed > width - rows.back().width) {
      rows.push_back({i, i, own});
    } else {
      rows.back().width += gap + own;
    }
    rows.back().to = i + 1;
    rows.back().height = std::max(rows.back().height, pieces[i].size.height);
  }
  return rows;
}

// Compares the last piece of a row with the first of the next.
int gapBetweenRows(const Piece& before, const Piece& piece) {
  const Measures& m = theme().measures;
  if (piece.begins) return m.separator;
  if (isSwatch(before.type) && isSwatch(piece.type)) return m.swatchStep - m.swatchHeight;
  return hasControl(before.type) || hasControl(piece.type) ? m.unit : 0;
}

// What the rows leave of a dock to the one item that fills it.
int freeHeight(const std::vector<Piece>& pieces, const std::vector<Row>& rows, int height) {
  // Takes off the same heights, gaps and labels by which layOutRows() moves down, so both must be
  // changed together. The result may be negative.
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const Piece& first = pieces[rows[i].from];
    height -= rows[i].height + (i > 0 ? gapBetweenRows(pieces[rows[i].from - 1], first) : 0);
    if (!first.label.empty()) height -= theme().measures.groupLabel;
  }
  return height;
}

int widthForRows(const Bar& bar, const std::vector<Piece>& pieces, DockSide side, int length) {
  const Measures& m = theme().measures;
  if (bar.slot == BarSlot::Properties) {  // a pair of fields
    // Multiplied before dividing, to keep the tenths. With a button of 24, a barButton() of 28 and
    // a field gap of 4 this is 2 * (103 + 28 - 24) + 4 = 218.
    return 2 * (m.button * 43 / 10 + barButton() - m.button) + m.barFieldGap;
  }
  int widest = pieces.empty() ? barButton() : 0;
  for (const Piece& piece : pieces) widest = std::max(widest, piece.size.width);
  // In a dock the widest item sets the width; its length runs downward and does not matter here.
  if (side != DockSide::Floating) return widest;
  // For a floating bar the length is the wanted width, margins included. Without one everything
  // goes into a single row, unless an item demands a new one.
  return length == 0 ? std::numeric_limits<int>::max() : std::max(widest, length - 2 * m.floatingMargin);
}

// Where the rows stand, and what is free at the end of a dock for the item that fills it.
struct Column {
  // Lives only while layOutRows() runs, so the bar is referred to and not copied.
  const Bar& bar;
  DockSide side;
  int length;
  int margin;
  int width;
  int free;
};

// Changes its arguments: an item that fills the dock uses up column.free and raises row.height, by
// which the caller then moves down.
void placeRow(BarLayout& out, const std::vector<Piece>& pieces, Column& column, Row& row, int y) {
  const Measures& m = theme().measures;
  const bool floats = column.side == DockSide::Floating;
  const int line = floats ? std::min(row.height, barButton()) : row.height;  // beside a list that is always open
  int x = column.margin;
  for (std::size_t i = row.from; i < row.to; ++i) {
    const Piece& piece = pieces[i];
    Size size = piece.size;
    if (i > row.from) {
      const int gap = gapBetween(pieces[i - 1], piece);
      if (piece.begins) out.separators.push_back({x, y, x + gap, y + line});
      x += gap;
    }
    if (piece.type == ItemType::Tabs) size.width = column.width;
    if (fillsDock(piece.type, column.side)) {
      row.height = size.height = std::max(m.button, size.height + std::exchange(column.free, 0));
    }
    // An item that is alone in a row of a dock stands in the middle of the column.
    if (!floats && row.to - row.from == 1) x = column.margin + (column.width - size.width) / 2;
    if (column.bar.slot == BarSlot::Properties && isInCross(piece.type)) {
      // Sets x anew, whatever came before in the row. With a button of 24 and items of 24, the
      // field is 100 wide and the cross 72, so left begins 14 behind the margin, up and down 38
      // and right 62.
      x = column.margin + (m.button * 42 / 10 - 3 * size.width) / 2 + columnInCross(piece.type) * size.width;
    }
    // An item higher than the line starts at its top and reaches below it.
    const int top = y + std::max(0, (line - size.height) / 2);
    // In a dock of limited length, an item that would pass the end gets no place. A floating bar
    // grows instead.
    if (floats || column.length == 0 || top + size.height <= column.length) {
      out.items[piece.item] = {x, top, x + size.width, top + size.height};
    }
    x += size.width;
  }
}

BarLayout layOutRows(const Bar& bar, DockSide side, int length) {
  const Measures& m = theme().measures;
  const std::vector<Piece> pieces = piecesOf(bar, side);
  const bool floats = side == DockSide::Floating;
  const int above = labelHeight(pieces), besideLabels = above > 0 ? m.barFieldGap : 0;
  const int margin = floats ? m.floatingMargin : m.dockGapAcross + besideLabels;
  int width = widthForRows(bar, pieces, side, length);
  std::vector<Row> rows = breakIntoRows(bar, pieces, width);
  if (floats && bar.slot != BarSlot::Properties) {
    // Shrinks to the widest row, since the width so far is only a limit and may be the largest
    // int.
    width = rows.empty() ? barButton() : std::ranges::max(rows, {}, &Row::width).width;
  }
  const bool oneByOne = rows.size() == pieces.size();

  BarLayout out;
  out.items.resize(bar.items().size());
  out.rows = std::max(1, int(rows.size()));
  // A floating bar has its caption above the rows; a sample bar has none and starts at the margin.
  int y = floats && !bar.is(BarFlags::Sample) ? m.caption : margin;
  Column column{bar, side, length, margin, width, 0};
  if (length > 0 && !floats) column.free = freeHeight(pieces, rows, length - y - margin);
  for (Row& row : rows) {
    const Piece& first = pieces[row.from];
    if (row.from > 0) {
      const int gap = gapBetweenRows(pieces[row.from - 1], first);
      // A line across the column makes sense only if each row holds one item, so that it does not
      // pass for one between neighbors.
      if (first.begins && oneByOne) out.separators.push_back({margin, y, margin + width, y + gap});
      y += gap;
    }
    if (!first.label.empty()) {
      out.labels.push_back({{0, y, width + 2 * margin, y + above}, first.label, true});
      y += above;
    }
    // Before y moves on, because the height of the row may still grow here.
    placeRow(out, pieces, column, row, y);
    y += row.height;
  }
  // An empty bar keeps the room of one button.
  if (rows.empty()) y += barButton();
  out.size = {width + 2 * margin, y + margin};
  return out;
}

}  // namespace

BarLayout LayoutBarItems(const Bar& bar, DockSide side, int length) {
  return side == DockSide::Top || side == DockSide::Bottom ? layOutRow(bar, side, length)
                                                           : layOutRows(bar, side, length);
}

Size barSize(const Bar& bar, DockSide side, int length) {
  Size most;
  // A copy goes through all sets, so the bar itself keeps its current one. Width and height are
  // each the largest found and may come from different sets.
  Bar trial = bar;
  for (trial.current = 0; trial.current < trial.sets.size(); ++trial.current) {
    const Size size = LayoutBarItems(trial, side, length).size;
    most = {std::max(most.width, size.width), std::max(most.height, size.height)};
  }
  return most;
}

void setColorCount(Bar& bar, int count) {
  std::vector<BarItem>& items = bar.items();
  const auto first = std::ranges::find(items, int(ItemType::Color), &BarItem::type);
  if (first == items.end()) return;
  const BarItem color = *first;
  // Kept as an index, because erasing makes the iterator invalid. It still holds afterwards: only
  // colors are erased, and none stands in front of the first. The color is copied for the same
  // reason.
  const auto place = first - items.begin();
  std::erase_if(items, [](const BarItem& item) { return item.type == ItemType::Color; });
  // At least one color stays, also for a count of 0 or less, so that a later call still finds one
  // to repeat. A bar without colors is left as it is.
  items.insert(items.begin() + place, std::size_t(std::max(1, count)), color);
}

// Arrows and shades keep their room.
void fitColors(Bar& bar, DockSide side, int length) {
  // Measured with a single color, the bar shows what all else needs. With a length of 300, 100 for
  // that bar and a step of 20, there is room for 1 + 200 / 20 = 11 colors. If the bar is too long
  // already, the count falls to 1 or less and one color remains.
  setColorCount(bar, 1);
  const Size withOne = LayoutBarItems(bar, side).size;
  const int free = length - (isUpright(side) ? withOne.height : withOne.width);
  setColorCount(bar, 1 + free / theme().measures.swatchStep);
}

}  // namespace fv
