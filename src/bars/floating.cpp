#include "bars/floating.h"

#include <algorithm>
#include <cstdlib>

#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/dock_layout.h"
#include "bars/item_layout.h"
#include "bars/item_sizes.h"
#include "platform/desktop/look/bar_painter.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/window.h"

namespace fv {

static constexpr int Inset = 10;  // from the corner of the page view

std::vector<Size> floatingSizes(const Bar& bar) {
  const int inOneRow = barSize(bar, DockSide::Floating).width;
  std::vector<Size> sizes;
  for (int width = barButton(); sizes.empty() || sizes.back().width < inOneRow; width += barButton()) {
    const Size size = barSize(bar, DockSide::Floating, width);
    if (sizes.empty() || size.height < sizes.back().height) sizes.push_back(size);
    if (width > inOneRow) break;
  }
  return sizes;
}

Size SnapFloatingSize(const Bar& bar, Size wanted, bool byHeight) {
  const auto distance = [&](const Size& size) {
    return byHeight ? std::abs(size.height - wanted.height) : std::abs(size.width - wanted.width);
  };
  return std::ranges::min(floatingSizes(bar), {}, distance);
}

Rect floatingFace(const Bar& bar) {
  const int shadow = -withShadow({}).left;
  const Rect all = bar.canvas.area();
  return {shadow, shadow, all.right - shadow, all.bottom - shadow};
}

// Long bars become one row, those from a side three columns.
Size floatingSize(const Bar& bar) {
  const int usual = (isUpright(bar.side) ? 3 : 28) * barButton();
  return SnapFloatingSize(bar, {bar.floating.empty() ? usual : bar.floating.width(), 0});
}

// ---- Places

// At the top right of the page, below those that float there already.
static Point freePlace(const Bar& bar, Size size) {
  const Rect free = barArea(bar.owner).free;
  const Canvas content = dockArea(bar.owner, DockSide::Top).parent();
  Point corner = content.toScreen({free.right - Inset - size.width, free.top + Inset});
  const auto isTaken = [&](const BarRef& other) {
    return other.get() != &bar && other->side == DockSide::Floating && other->is(BarFlags::Shown) &&
           other->floating.intersects({corner.x, corner.y, corner.x + size.width, corner.y + size.height});
  };
  const std::vector<BarRef>& all = bars().all;
  for (auto other = std::ranges::find_if(all, isTaken); other != all.end();
       other = std::ranges::find_if(all, isTaken)) {
    corner.y = (*other)->floating.bottom + Inset;
  }
  return corner;
}

void KeepBarOnScreen(Bar& bar) {
  const int caption = theme().measures.caption;
  const auto isReachable = [&](const Rect& screen) {  // enough of its caption to take it by
    const Rect& place = bar.floating;
    return place.right >= screen.left + caption && place.left <= screen.right - caption && place.top >= screen.top &&
           place.top <= screen.bottom - caption;
  };
  if (std::ranges::any_of(screens(), isReachable)) return;
  const Size size{bar.floating.width(), bar.floating.height()};
  const Rect free = barArea(bar.owner).free;
  const Canvas content = dockArea(bar.owner, DockSide::Top).parent();
  const Point wanted = content.toScreen({free.left + Inset, free.top + Inset});
  const Rect screen = screens().empty() ? Rect() : screens().front();  // the window may reach beyond it, too
  const Point corner{std::clamp(wanted.x, screen.left, std::max(screen.left, screen.right - size.width)),
                     std::clamp(wanted.y, screen.top, std::max(screen.top, screen.bottom - size.height))};
  bar.floating = {corner.x, corner.y, corner.x + size.width, corner.y + size.height};
}

void placeFloatingBar(Bar& bar) {
  const Canvas dock = dockArea(bar.owner, DockSide::Top);
  if (bar.canvas.parent()) {
    setColorCount(bar, FloatingColors);  // a dock had room for others
    bar.canvas.show(false);
    bar.canvas.setSeeThrough();
    bar.canvas.undock(dock.window());
  }
  const Size size = floatingSize(bar);
  const Point corner = bar.floating.empty() ? freePlace(bar, size) : Point{bar.floating.left, bar.floating.top};
  bar.floating = {corner.x, corner.y, corner.x + size.width, corner.y + size.height};
  KeepBarOnScreen(bar);
  Rect place = bar.floating;
  if (bar.is(BarFlags::RolledUp)) place.bottom = place.top + theme().measures.caption;
  placeBar(bar, withShadow(place));
}

void ToggleBarCollapsed(Bar& bar, RollUp by) {
  bar.flags ^= BarFlags::RolledUp;
  bar.flags &= ~BarFlags::RolledUpByItself;
  if (by == RollUp::ByItself && bar.is(BarFlags::RolledUp)) bar.flags |= BarFlags::RolledUpByItself;
  if (bar.side == DockSide::Floating && bar.is(BarFlags::Shown)) placeFloatingBar(bar);
  noteOldBars();  // fields that are new have to show something
}

}  // namespace fv
