/*
 * Carries an item from its place on a bar to another place, another bar, a new floating bar or
 * away. A press records the source and captures the mouse, the moves show a picture beside the
 * pointer, and the release first ends the drag and then drops the item, or selects it if the
 * pointer hardly moved. The one drag of the session is kept in ItemDrag, where an empty bar means
 * that none runs. Items are known by their index, so each insertion or removal can shift the place
 * that is meant.
 */
#include "bars/item_drag.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "bars/bar_items.h"
#include "bars/bar_painting.h"
#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/customize.h"
#include "bars/dock_layout.h"
#include "bars/drag_picture.h"
#include "bars/floating.h"
#include "bars/item_sizes.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/pointer.h"

namespace fv {

namespace {

struct ItemDrag {
  BarRef bar;
  std::size_t place = 0;
  Canvas hand;
  Point start;  // on the screen
  bool moved = false;
  std::unique_ptr<DragPicture> picture;
};
ItemDrag& itemDrag() { return session().part<ItemDrag>(); }

// Bars of the same owner that are shown; null where there is none. Floating bars are asked first,
// as they lie over the docks.
BarRef barAt(BarOwner owner, Point screen) {
  const auto isThere = [&](const BarRef& bar) {
    if (bar->owner != owner || !bar->is(BarFlags::Shown)) return false;
    return bar->canvas.area().contains(bar->canvas.fromScreen(screen));
  };
  for (const bool floats : {true, false}) {
    for (const BarRef& bar : bars().all) {
      if ((bar->side == DockSide::Floating) == floats && isThere(bar)) return bar;
    }
  }
  return nullptr;
}

// Items of a sample bar are copied in any case. For others the Control key counts at the moment of
// asking, so it may be pressed or let go during the drag.
bool copies(const ItemDrag& drag) { return drag.bar->is(BarFlags::Sample) || isDown(Key::Control); }

PointerShape shapeAt(const ItemDrag& drag, Point screen) {
  const BarRef target = barAt(drag.bar->owner, screen);
  if (target && !canChangeItems(*target)) return PointerShape::Forbidden;
  return copies(drag) && !isOverCustomize(screen) ? PointerShape::Copy : PointerShape::Arrow;
}

void show(ItemDrag& drag, Point screen) {
  if (!drag.picture) drag.picture = std::make_unique<DragPicture>();
  const BarRef bar = drag.bar;
  const std::size_t place = drag.place;
  const Size size = GetBarItemSize(*bar, bar->items()[place], bar->side);
  const int gap = theme().measures.unit;
  // Begins one gap from the pointer and leaves a gap around the item. With a gap of 4, a width of
  // 24 gives 4 to 36, which is 32, and the painting takes 4 off each side again.
  const Rect around{screen.x + gap, screen.y + gap, screen.x + size.width + 3 * gap, screen.y + size.height + 3 * gap};
  const Window owner = dockArea(bar->owner, DockSide::Top).window();
  drag.picture->show(owner, around, [bar, place, gap](Surface& surface, const Rect& face) {
    paintPanel(surface, face);
    // The painting keeps the bar and an index, and the bar may have fewer items by then.
    if (place >= bar->items().size()) return;
    PaintBarItem(surface, *bar, place, {face.left + gap, face.top + gap, face.right - gap, face.bottom - gap}, {}, {});
  });
  drag.hand.setPointer(shapeAt(drag, screen));
}

void makeBarOf(BarItem item, BarOwner owner, Point corner) {
  const BarRef bar = std::make_shared<Bar>();
  bar->owner = owner;
  bar->flags = BarFlags::Shown;
  // One pixel large at the point of the drop; drop() lays the bars out afterwards.
  bar->floating = {corner.x, corner.y, corner.x + 1, corner.y + 1};
  InsertBarItem(*bar, 0, item);
  addBar(bar);
}

void drop(const BarRef& source, std::size_t place, bool copied, Point screen) {
  const BarRef target = barAt(source->owner, screen);
  const BarOwner owner = source->owner;
  // An index that is no longer there, or a target that may not be changed, leaves all bars as they
  // are.
  if (place >= source->items().size() || (target && !canChangeItems(*target))) return;
  BarItem item = source->items()[place];
  // At its new place the item does not begin a group.
  item.gap = 0;
  // Over the customizing window the item is thrown away even if Control is held. Items of a sample
  // bar stay.
  if (isOverCustomize(screen) || (!target && !copied)) {
    if (!source->is(BarFlags::Sample)) DeleteBarItem(source, place);
  } else if (!target) {
    makeBarOf(item, owner, screen);
  } else {
    std::size_t at = BarItemFromPoint(*target, target->canvas.fromScreen(screen));
    if (!copied && target == source) {
      // The item would land directly before or behind itself, which changes nothing.
      if (at == place || at == place + 1) return;
      DeleteBarItem(source, place);
      // Removing the item moves those behind it forward. In A B C D, taking B to index 3 leaves A
      // C D, and index 2 then gives A C B D.
      if (at > place) --at;
    }
    // Measured before the insertion, to be compared with the size after it.
    const Size before = floatingSize(*target);
    InsertBarItem(*target, at, item);
    if (floatingSize(*target).height > before.height) {  // wider rather than higher
      target->floating.right += GetBarItemSize(*target, item, DockSide::Floating).width;
    }
    if (!copied && target != source) DeleteBarItem(source, place);
    selectForCustomizing(target, at);
  }
  noteOldBars();
  relayoutBars(owner);
}

}  // namespace

void BeginItemDrag(const BarRef& bar, std::size_t place, const Canvas& hand, Point press) {
  // A sample bar gives away copies, so it need not allow changes itself.
  if (!bar->is(BarFlags::Sample) && !canChangeItems(*bar)) return;
  ItemDrag& drag = itemDrag();
  drag = {};
  drag.bar = bar;
  drag.place = place;
  drag.hand = hand;
  drag.start = hand.toScreen(press);
  hand.capture();
}

bool followItemDrag(const Canvas& hand, const MouseEvent& event) {
  static constexpr int Slack = 4;
  ItemDrag& drag = itemDrag();
  if (!drag.bar || !(drag.hand == hand)) return false;
  const Point pointer = hand.toScreen(event.position);
  // Once set it stays, also if the pointer returns. A shift of 4 pixels is still a click, one of 5
  // is a drag.
  drag.moved |= std::abs(pointer.x - drag.start.x) > Slack || std::abs(pointer.y - drag.start.y) > Slack;
  if (event.action == MouseAction::Move && drag.moved) show(drag, pointer);
  if (event.action != MouseAction::Release || event.button != MouseButton::Left) return true;
  const BarRef bar = drag.bar;
  const std::size_t place = drag.place;
  const bool moved = drag.moved, copied = copies(drag);
  // Empties the drag, so what the drop needs is copied out before, the state of the Control key
  // included. The capture and the picture are gone before any bar changes.
  cancelItemDrag();
  moved ? drop(bar, place, copied, pointer) : selectForCustomizing(bar, place);
  return true;
}

bool cancelItemDrag() {
  ItemDrag& drag = itemDrag();
  if (!drag.bar) return false;
  const Canvas hand = drag.hand;
  // Emptied before the capture is released, so a further call during the release finds no drag.
  // The canvas is copied out first, as it is still needed.
  drag = {};
  hand.setPointer(PointerShape::Arrow);
  hand.releaseCapture();
  return true;
}

}  // namespace fv
