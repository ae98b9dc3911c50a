#include "bars/dock_layout.h"

#include <algorithm>
#include <utility>

#include "bars/bar_mouse.h"
#include "bars/bar_window.h"
#include "bars/floating.h"
#include "bars/item_layout.h"
#include "model/objects/geometry.h"
#include "platform/desktop/look/theme.h"
#include "shared/item_types.h"

namespace fv {

namespace {

constexpr std::array Sides{DockSide::Top, DockSide::Bottom, DockSide::Left, DockSide::Right};
constexpr int Edge = 1;  // the line towards the page
constexpr int SmallGap = 12;

struct Docks {
  std::array<Canvas, Sides.size()> strips;
  BarArea area;
};
struct AllDocks {
  std::array<Docks, 2> of;
};
Docks& docksOf(BarOwner owner) { return session().part<AllDocks>().of[std::size_t(owner)]; }
constexpr std::size_t numberOfSide(DockSide side) { return std::size_t(side) - 1; }

bool standsAt(const Bar& bar, BarOwner owner, DockSide side) { return bar.owner == owner && bar.side == side; }

bool holds(const Bar& bar, std::initializer_list<int> types) {
  return std::ranges::any_of(bar.items(),
                             [&](const BarItem& item) { return std::ranges::count(types, item.type) > 0; });
}

// As near to where the user left them as the row allows.
void settle(DockRow& row, int length) {
  int free = 0;
  for (DockRow::Place& place : row.bars) {
    const int own = place.to;
    place.from = bars().has(BarOption::KeepsGaps) ? place.bar->rowOffset : 0;
    if (place.from < free + SmallGap) place.from = free;  // nobody means such a gap
    place.to = free = place.from + own;
  }
  int end = length;
  for (auto place = row.bars.rbegin(); place != row.bars.rend(); ++place) {
    const int own = place->to - place->from;
    place->from = std::max(0, std::min(place->from, end - own));
    // What is free behind a bar belongs to it, so that there is something to drag it by.
    place->to = end;
    end = place->from;
  }
}

}  // namespace

bool fillsRow(const Bar& bar, DockSide side) {
  if (side == DockSide::Floating) return false;
  if (bar.slot == BarSlot::Colors || bar.slot == BarSlot::Portfolio) return true;
  if (isUpright(side)) return holds(bar, {ItemType::Guide});
  return bar.slot == BarSlot::QuickHelp || holds(bar, {ItemType::Hint, ItemType::StatusPanel});
}

DockPlan planDock(BarOwner owner, DockSide side, int length) {
  DockPlan plan;
  bool breaks = true;
  int used = 0;
  for (const BarRef& bar : bars().all) {
    if (!standsAt(*bar, owner, side)) continue;
    breaks |= bar->rowBreak;
    if (!bar->is(BarFlags::Shown)) continue;
    const Size size = barSize(*bar, side, length);
    const int own = isUpright(side) ? size.height : size.width, depth = isUpright(side) ? size.width : size.height;
    const bool alone = fillsRow(*bar, side);
    if (breaks || alone || used + own > length) {
      plan.rows.push_back({.from = plan.depth, .to = plan.depth});
      used = 0;
    }
    DockRow& row = plan.rows.back();
    row.bars.push_back({bar, 0, alone ? length : own});
    row.to = std::max(row.to, row.from + depth);
    plan.depth = row.to;
    used += own;
    breaks = alone;
  }
  for (DockRow& row : plan.rows) settle(row, length);
  return plan;
}

// ---- Order

static std::vector<BarRef>::iterator placeOf(const BarRef& bar) { return std::ranges::find(bars().all, bar); }

void takeFromDock(const BarRef& bar) {
  const auto found = placeOf(bar);
  if (found == bars().all.end()) return;
  const auto next = std::find_if(found + 1, bars().all.end(),
                                 [&bar](const BarRef& other) { return standsAt(*other, bar->owner, bar->side); });
  if (bar->side != DockSide::Floating && bar->rowBreak && next != bars().all.end()) (*next)->rowBreak = true;
  bars().all.erase(found);
}

void putIntoDock(const BarRef& bar, DockSide side, Point place, int length) {
  static constexpr int Near = 10;  // to the begin of a row, to be taken into it
  DockPlan plan = planDock(bar->owner, side, length);
  const int along = isUpright(side) ? place.y : place.x, across = isUpright(side) ? place.x : place.y;
  const auto row = std::ranges::find_if(plan.rows, [across](const DockRow& row) { return across < row.from + Near; });
  const bool near = row != plan.rows.end() && across >= row->from - Near;
  if (row != plan.rows.end())
    std::erase_if(row->bars, [&bar](const DockRow::Place& other) { return other.bar == bar; });
  const bool isOwnRow = row != plan.rows.end() && row->bars.empty();

  if (!isOwnRow) takeFromDock(bar);
  bar->side = side;
  bar->rowBreak = true;
  bar->rowOffset = std::max(0, along);
  if (isOwnRow) return;
  if (row == plan.rows.end()) {
    // Behind all that stand there, also behind hidden ones.
    const auto last = std::find_if(bars().all.rbegin(), bars().all.rend(),
                                   [&](const BarRef& other) { return standsAt(*other, bar->owner, side); });
    bars().all.insert(last.base(), bar);
    return;
  }
  const BarRef first = row->bars.front().bar;
  if (!near || fillsRow(*bar, side) || fillsRow(*first, side)) {
    first->rowBreak = true;
    bars().all.insert(placeOf(first), bar);
    return;
  }
  const auto behind =
      std::ranges::find_if(row->bars, [along](const DockRow::Place& other) { return along < other.from; });
  if (behind == row->bars.begin()) {
    bars().all.insert(placeOf(first), bar);
    first->rowBreak = false;
  } else {
    bar->rowBreak = false;
    bars().all.insert(placeOf((behind - 1)->bar) + 1, bar);
  }
}

// ---- On the screen

static void paintDock(const Canvas& canvas, DockSide side) {
  const Rect all = canvas.area();
  Rect line = all;
  if (side == DockSide::Top) line.top = line.bottom - Edge;
  if (side == DockSide::Bottom) line.bottom = line.top + Edge;
  if (side == DockSide::Left) line.left = line.right - Edge;
  if (side == DockSide::Right) line.right = line.left + Edge;
  canvas.surface().fillRect(all, Brush::solid(theme()[Role::Surface]));
  canvas.surface().fillRect(line, Brush::solid(theme()[Role::Line]));
}

void createDocks(BarOwner owner, const Window& window) {
  for (const DockSide side : Sides) {
    Canvas& area = docksOf(owner).strips[numberOfSide(side)];
    area = Canvas::create(window.content(), {}, {});
    area.setHandlers({.paint = [area, side](const PaintRequest&) { paintDock(area, side); },
                      .mouse = [area, owner](const MouseEvent& event) { handleMouseBesideBars(area, owner, event); }});
  }
}

void destroyDocks(BarOwner owner) {
  for (const Canvas& area : docksOf(owner).strips) area.destroy();
  docksOf(owner) = {};
}

Canvas dockArea(BarOwner owner, DockSide side) {
  return side == DockSide::Floating ? Canvas() : docksOf(owner).strips[numberOfSide(side)];
}

static Rect placeIn(const DockRow& row, const DockRow::Place& place, DockSide side) {
  const int before = side == DockSide::Bottom || side == DockSide::Right ? Edge : 0;
  const int from = row.from + before, to = row.to + before;
  return isUpright(side) ? Rect{from, place.from, to, place.to} : Rect{place.from, from, place.to, to};
}

WindowPlan planWindow(BarOwner owner, const Rect& area) {
  WindowPlan plan;
  Rect free = area;
  for (const DockSide side : Sides) {
    auto& [strip, dock] = plan.sides[numberOfSide(side)];
    dock = planDock(owner, side, isUpright(side) ? free.height() : free.width());
    strip = free;
    const int depth = dock.rows.empty() ? 0 : dock.depth + Edge;
    if (side == DockSide::Top) free.top = strip.bottom = strip.top + depth;
    if (side == DockSide::Bottom) free.bottom = strip.top = strip.bottom - depth;
    if (side == DockSide::Left) free.left = strip.right = strip.left + depth;
    if (side == DockSide::Right) free.right = strip.left = strip.right - depth;
  }
  plan.free = free;
  return plan;
}

Rect WindowPlan::placeOf(const Bar& bar) const {
  if (bar.side == DockSide::Floating) return {};
  const auto& [strip, dock] = sides[numberOfSide(bar.side)];
  for (const DockRow& row : dock.rows) {
    for (const DockRow::Place& place : row.bars) {
      if (place.bar.get() == &bar) return offsetRect(placeIn(row, place, bar.side), strip.left, strip.top);
    }
  }
  return {};
}

// Back onto the page, for what lies where the page was and is no longer.
static int wayOffDock(int from, int to, int begin, int end, int newBegin, int newEnd) {
  if (newBegin > begin && from < newBegin && to > begin) return newBegin - from;
  return newEnd < end && to > newEnd && from < end ? std::max(newBegin - from, newEnd - to) : 0;
}

// Floating bars would cover what has just come to a dock.
static void clearDocks(BarOwner owner, const BarArea& before, const BarArea& now) {
  if (before.whole != now.whole) return;
  const Point corner = dockArea(owner, DockSide::Top).parent().toScreen({0, 0});
  const Rect &old = before.free, &page = now.free;
  for (const BarRef& bar : bars().all) {
    if (!standsAt(*bar, owner, DockSide::Floating) || !bar->canvas.isShown()) continue;
    const Rect place = offsetRect(bar->floating, -corner.x, -corner.y);
    if (!place.intersects(old)) continue;
    const int x = wayOffDock(place.left, place.right, old.left, old.right, page.left, page.right);
    const int y = wayOffDock(place.top, place.bottom, old.top, old.bottom, page.top, page.bottom);
    bar->floating = offsetRect(bar->floating, x, y);
  }
}

void layOutBars(Rect& free, BarOwner owner) {
  for (const BarRef& bar : bars().all) {
    if (bar->owner == owner && !bar->is(BarFlags::Shown)) bar->canvas.show(false);
  }
  const WindowPlan plan = planWindow(owner, free);
  const BarArea before = std::exchange(docksOf(owner).area, {free, plan.free});
  clearDocks(owner, before, docksOf(owner).area);
  free = plan.free;
  for (const DockSide side : Sides) {
    const auto& [strip, dock] = plan.sides[numberOfSide(side)];
    const Canvas area = dockArea(owner, side);
    area.show(!dock.rows.empty());
    area.setPlace(strip);
    for (const DockRow& row : dock.rows) {
      for (const DockRow::Place& place : row.bars) placeBar(*place.bar, placeIn(row, place, side));
    }
  }
  for (const BarRef& bar : bars().all) {
    if (bar->owner == owner && bar->side == DockSide::Floating && bar->is(BarFlags::Shown)) placeFloatingBar(*bar);
  }
}

BarArea barArea(BarOwner owner) { return docksOf(owner).area; }

}  // namespace fv
