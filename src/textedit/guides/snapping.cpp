#include "textedit/guides/snapping.h"

#include <cstdlib>
#include <optional>

#include "drawing/view/drag.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "model/doors.h"
#include "model/edit_state.h"
#include "model/objects/geometry.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_transforms.h"
#include "shared/program_state.h"
#include "textedit/guides/grid.h"
#include "textedit/guides/guide_drawing.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

// Of the guides that are offered the nearest one within reach; of equally near ones the first.
class NearestGuide {
 public:
  NearestGuide(int place, int reach) : place_(place), distance_(std::int64_t(reach) + 1) {}
  void offer(int guide) {
    const std::int64_t distance = std::abs(std::int64_t(guide) - place_);
    if (guide == GuideUnused || distance >= distance_) return;
    distance_ = distance;
    best_ = guide;
  }
  std::optional<int> found() const { return best_; }

 private:
  int place_;
  std::int64_t distance_;
  std::optional<int> best_;
};

bool isIn(int place, int low, int high) { return place >= low && place <= high; }
bool overlap(int from, int to, int low, int high, int reach = 0) {
  return to >= std::int64_t(low) - reach && from <= std::int64_t(high) + reach;
}

// An upright and a level edge of what is moved, each as long as the thing is high and wide; of a point both are the
// point. An edge that is seen is attracted by the guides that run along it.
class GuideSnapper {
 public:
  GuideSnapper(Point edges, const Rect& extent, Size reach)
      : edges_(edges), extent_(extent), reach_(reach), upright_(edges.x, reach.width), level_(edges.y, reach.height) {}

  Snapped result() const {
    const Rect view = ScreenToDocRect(GetVisibleArea());
    const bool seesUpright =
        isIn(edges_.x, view.left, view.right) && overlap(extent_.top, extent_.bottom, view.top, view.bottom);
    const bool seesLevel =
        isIn(edges_.y, view.top, view.bottom) && overlap(extent_.left, extent_.right, view.left, view.right);
    const std::optional<int> x = seesUpright ? upright_.found() : std::nullopt;
    const std::optional<int> y = seesLevel ? level_.found() : std::nullopt;
    return {{x.value_or(edges_.x), y.value_or(edges_.y)}, x.has_value(), y.has_value()};
  }

  void box(const Rect& box) {
    if (box.left == GuideUnused) return;
    if (overlap(extent_.top, extent_.bottom, box.top, box.bottom, reach_.height)) {
      upright_.offer(box.right);
      upright_.offer(box.left);
    }
    if (overlap(extent_.left, extent_.right, box.left, box.right, reach_.width)) {
      level_.offer(box.bottom);
      level_.offer(box.top);
    }
  }

  void columnGuides(const LayoutBlocks& layout) {
    if (!overlap(extent_.top, extent_.bottom, layout.margins.top, layout.margins.bottom)) return;
    upright_.offer(layout.leftColumnEdge);
    for (int i = 0; i < countColumns(layout) - 1; ++i) {
      upright_.offer(layout.gutters[i].firstLine);
      upright_.offer(layout.gutters[i].secondLine);
    }
    upright_.offer(layout.rightColumnEdge);
  }

  void columnEnds(const LayoutBlocks& layout) {
    for (int i = 0; i < countColumns(layout); ++i) {
      const ColumnSides sides = columnSides(layout, i);
      if (!overlap(extent_.left, extent_.right, sides.left, sides.right)) continue;
      level_.offer(layout.columns[i].top);
      level_.offer(layout.columns[i].bottom);
    }
  }

  // They run across the whole view. Those that lie beside their page are no longer used.
  void rulerGuides(const LayoutRecord& record, const Rect& page) {
    for (int y : record.horizontalGuides) {
      if (isIn(y, page.top, page.bottom)) level_.offer(y);
    }
    for (int x : record.verticalGuides) {
      if (isIn(x, page.left, page.right)) upright_.offer(x);
    }
  }

 private:
  Point edges_;
  Rect extent_;
  Size reach_;
  NearestGuide upright_;
  NearestGuide level_;
};

}  // namespace

// A frame in a group that is dragged attracts nothing either.
static bool isDragged(FramePageId frame) {
  PageObject* group = isSelectionDragged() ? selectedRecord() : nullptr;
  return group && group->isGroup() && IsObjectInGroup(group, PageBoxItem(frame));
}

static void snapToPage(GuideSnapper& snapper, ObjectList* list, FramePageId without) {
  const GuideOwner owner{list};
  const Rect page = GetListDefaults(list).rect();
  const bool columns = GetGuideSwitches(GuideKind::ColumnGuidesSwitch, owner).snaps;
  if (columns) snapper.box(page);
  if (GetGuideSwitches(GuideKind::Margins, owner).snaps) snapper.box(layoutOf(owner).margins);
  if (columns) snapper.columnGuides(layoutOf(owner));
  for (const GuideOwner& frame : framesOn(list)) {
    if (frame.frame == without || isDragged(frame.frame)) continue;
    if (!GetGuideSwitches(GuideKind::ColumnGuidesSwitch, frame).snaps) continue;
    const LayoutBlocks& layout = layoutOf(frame);
    snapper.box(layout.margins);
    snapper.columnGuides(layout);
    snapper.columnEnds(layout);
  }
  if (GetGuideSwitches(GuideKind::RulerGuidesSwitch, owner).snaps) snapper.rulerGuides(list->layout, page);
}

static Snapped snapToGuidesAlone(Point edges, const Rect& extent, const LayoutGrid& grid, FramePageId without) {
  // Guides reach twice as far as the ticks of the rulers lie apart, so their pull feels alike at every zoom.
  GuideSnapper snapper(edges, extent, {grid.x.spacing() * 2, grid.y.spacing() * 2});
  for (ObjectList* list : spreadLists()) snapToPage(snapper, list, without);
  return snapper.result();
}

static void snapToGrid(Snapped& snapped, Point from, const LayoutGrid& grid) {
  if (!GetGuideSwitches(GuideKind::GridSwitch).snaps || programState().demoPlayback) return;
  if (!snapped.x) snapped.point.x = nearestGridPoint(grid.x, grid.step, from.x);
  if (!snapped.y) snapped.point.y = nearestGridPoint(grid.y, grid.step, from.y);
  snapped.x = snapped.x || grid.x.unit > 0;
  snapped.y = snapped.y || grid.y.unit > 0;
}

Snapped SnapPointToGuides(Point point, FramePageId without) {
  const LayoutGrid grid = layoutGrid();
  Snapped snapped = snapToGuidesAlone(point, {point.x, point.y, point.x, point.y}, grid, without);
  snapToGrid(snapped, point, grid);
  return snapped;
}

// ---- Objects

// The shortest way to a guide that attracts one of the sides, else to the grid.
static Snapped wayOf(const Rect& rect, FramePageId without) {
  const LayoutGrid grid = layoutGrid();
  Snapped way;
  const auto take = [](int& best, bool& snapped, int next) {
    if (!snapped || std::abs(next) < std::abs(best)) best = next;
    snapped = true;
  };
  for (const Point corner : {Point{rect.left, rect.top}, Point{rect.right, rect.bottom}}) {
    const Snapped at = snapToGuidesAlone(corner, rect, grid, without);
    if (at.x) take(way.point.x, way.x, at.point.x - corner.x);
    if (at.y) take(way.point.y, way.y, at.point.y - corner.y);
  }
  const Point place{rect.left, rect.top};
  Snapped onGrid{offsetPoint(place, way.point.x, way.point.y), way.x, way.y};
  snapToGrid(onGrid, place, grid);
  return {{onGrid.point.x - place.x, onGrid.point.y - place.y}, onGrid.x, onGrid.y};
}

static Point along(Point way, FreeAxes axes) {
  return {axes == FreeAxes::Down ? 0 : way.x, axes == FreeAxes::Across ? 0 : way.y};
}

Rect snapRectToGuides(const Rect& rect, FreeAxes axes, FramePageId without) {
  const Point way = along(wayOf(rect, without).point, axes);
  return offsetRect(rect, way.x, way.y);
}

void snapDraggedObject(DragParams& value, FreeAxes axes) {
  const PageObject* object = editState().copy.get();
  if (!object) return;
  const DragParams now = GetTransformParams(Transform(), object);
  const Rect moved = offsetRect(GetObjectBounds(object), value.x - now.x, value.y - now.y);
  const Point way = along(wayOf(moved, NoFramePage).point, axes);
  value.x += way.x;
  value.y += way.y;
}

}  // namespace fv
