#include "textedit/guides/guide_hits.h"

#include <algorithm>
#include <cstdlib>

#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "model/doors.h"
#include "model/objects/object_queries.h"
#include "model/publication.h"
#include "textedit/objects/picking.h"

namespace fv {

static constexpr int PickDistance = 4;  // pixels
static constexpr int LeastColumn = 80;

// Edges of columns take a third of a frame at most: one that is lower or narrower could hardly be moved.
static bool leavesPlaceToMove(int length, int reach) { return length >= 6 * std::int64_t(reach); }

// ---- The guide at a point

namespace {

class GuideFinder {
 public:
  explicit GuideFinder(Point point)
      : point_(point), reachX_(ScreenToDocLength(PickDistance)), reachY_(ScreenToDocLengthY(PickDistance)) {}

  std::optional<GuideLine> inFrame(const GuideOwner& owner) const {
    const LayoutBlocks& layout = layoutOf(owner);
    const Rect& box = layout.margins;
    // A column that ends at the frame's edge is taken from inside; the edge itself moves the frame.
    const int pixelX = ScreenToDocLength(1), pixelY = ScreenToDocLengthY(1);
    const bool inside = point_.x >= box.left + pixelX && point_.x <= box.right - pixelX &&
                        point_.y >= box.top + pixelY && point_.y <= box.bottom - pixelY;
    if (!inside) return std::nullopt;
    const std::optional<GuideLine> side = leavesPlaceToMove(box.width(), reachX_) ? sideOfColumn(owner) : std::nullopt;
    return side || !leavesPlaceToMove(box.height(), reachY_) ? side : endOfColumn(owner);
  }

  std::optional<GuideLine> sideOfColumn(const GuideOwner& owner) const {
    const LayoutBlocks& layout = layoutOf(owner);
    if (nearX(layout.leftColumnEdge)) return GuideLine{GuideKind::LeftColumnEdge, -1, owner, layout.leftColumnEdge};
    if (nearX(layout.rightColumnEdge)) return GuideLine{GuideKind::RightColumnEdge, -1, owner, layout.rightColumnEdge};
    return gutterOf(owner);
  }

  std::optional<GuideLine> endOfColumn(const GuideOwner& owner) const {
    const LayoutBlocks& layout = layoutOf(owner);
    for (int i = 0; i < countColumns(layout); ++i) {
      const ColumnSides sides = columnSides(layout, i);
      const ColumnEntry& column = layout.columns[i];
      if (point_.x < sides.left || point_.x > sides.right) continue;
      const bool closed = column.top == column.bottom;  // the bottom is taken from below, or it could never open again
      if (nearY(column.top) && !(closed && point_.y >= column.top)) {
        return GuideLine{GuideKind::ColumnTop, i, owner, column.top};
      }
      if (nearY(column.bottom)) return GuideLine{GuideKind::ColumnBottom, i, owner, column.bottom};
    }
    return std::nullopt;
  }

  std::optional<GuideLine> gutterOf(const GuideOwner& owner) const {
    const LayoutBlocks& layout = layoutOf(owner);
    if (point_.y < layout.margins.top || point_.y > layout.margins.bottom) return std::nullopt;
    for (int i = 0; i < countColumns(layout) - 1; ++i) {
      const GutterGuide& gutter = layout.gutters[i];
      if (!nearX(gutter.firstLine) && !nearX(gutter.secondLine)) continue;
      return GuideLine{GuideKind::Gutter, i, owner, gutter.firstLine, gutter.secondLine - gutter.firstLine};
    }
    return std::nullopt;
  }

  std::optional<GuideLine> rulerGuide(const GuideOwner& owner) const {
    const LayoutRecord& record = owner.list->layout;
    const Rect page = GetListDefaults(owner.list).rect();
    for (int i = 0; i < MaxRulerGuides; ++i) {
      const int y = record.horizontalGuides[i];
      if (y >= page.top && y <= page.bottom && nearY(y)) return GuideLine{GuideKind::HorizontalRuler, i, owner, y};
    }
    for (int i = 0; i < MaxRulerGuides; ++i) {
      const int x = record.verticalGuides[i];
      if (x >= page.left && x <= page.right && nearX(x)) return GuideLine{GuideKind::VerticalRuler, i, owner, x};
    }
    return std::nullopt;
  }

 private:
  bool nearX(int x) const { return x != GuideUnused && std::abs(std::int64_t(x) - point_.x) <= reachX_; }
  bool nearY(int y) const { return y != GuideUnused && std::abs(std::int64_t(y) - point_.y) <= reachY_; }

  Point point_;
  int reachX_;
  int reachY_;
};

}  // namespace

// Columns can't be taken through what lies on them.
static bool isHidden(const GuideLine& guide, Point point) {
  const PageObject* frame = PageBoxItem(guide.owner.frame);
  for (const PageObject* above = guide.owner.list->objects.last(); above && above != frame; above = above->previous()) {
    if (hidesWhatIsBelow(*above, point)) return true;
  }
  return false;
}

std::optional<GuideLine> HitTestGuide(Point point) {
  if (!shownList() || !GetVisibleArea().contains(DocToScreenPoint(point))) return std::nullopt;
  const GuideFinder finder(point);
  const FramePageId selected = shownPage().selectedFrame;
  const PageObject* box = PageBoxItem(selected);
  if (box && !TestObjectLockFlag(box)) {
    const GuideOwner frame = frameOwner(selected);
    const bool movable = frame.list && GetGuideSwitches(GuideKind::ColumnGuidesSwitch, frame).movable();
    const std::optional<GuideLine> guide = movable ? finder.inFrame(frame) : std::nullopt;
    if (guide && !isHidden(*guide, point)) return guide;
  }
  for (ObjectList* list : spreadLists()) {
    const GuideOwner page{list};
    if (!GetGuideSwitches(GuideKind::ColumnGuidesSwitch, page).movable()) continue;
    const std::optional<GuideLine> gutter = finder.gutterOf(page);
    if (gutter && !isOnSelection(point) && !isHidden(*gutter, point)) return gutter;
    if (const std::optional<GuideLine> guide = finder.rulerGuide(page)) return guide;
  }
  return std::nullopt;
}

PointerShape guidePointer(GuideKind kind) {
  switch (kind) {
    case GuideKind::HorizontalRuler:
    case GuideKind::ColumnTop:
    case GuideKind::ColumnBottom:
      return PointerShape::UpDown;
    case GuideKind::ZeroPoint:
      return PointerShape::Move;
    default:
      return PointerShape::LeftRight;
  }
}

// ---- Limits

// First the lower limit, so that a box that is too narrow for both keeps its right side.
static int between(int place, int low, int high) { return std::min(std::max(place, low), high); }

int limitGuide(const GuideLine& guide, int place) {
  if (guide.kind == GuideKind::HorizontalRuler || guide.kind == GuideKind::VerticalRuler) return place;
  const LayoutBlocks& layout = layoutOf(guide.owner);
  const Rect& box = layout.margins;
  const int columns = countColumns(layout);
  switch (guide.kind) {
    case GuideKind::LeftColumnEdge:
      return between(place, box.left, columnSides(layout, 0).right - LeastColumn);
    case GuideKind::RightColumnEdge:
      return std::max(std::min(place, box.right), columnSides(layout, columns - 1).left + LeastColumn);
    case GuideKind::Gutter: {
      const int low = columnSides(layout, guide.index).left + LeastColumn;
      const int high = columnSides(layout, guide.index + 1).right - LeastColumn - guide.gutterWidth;
      return between(place, low, high);
    }
    case GuideKind::ColumnTop:
      return between(place, box.top, layout.columns[guide.index].bottom);
    case GuideKind::ColumnBottom:
      return between(place, layout.columns[guide.index].top, box.bottom);
    default:
      return place;
  }
}

// ---- Places in the record

std::optional<int> FindFreeRulerGuide(GuideKind kind, const ObjectList& list) {
  const Rect page = GetListDefaults(&list).rect();
  const bool level = kind == GuideKind::HorizontalRuler;
  const auto& guides = level ? list.layout.horizontalGuides : list.layout.verticalGuides;
  const int low = level ? page.top : page.left, high = level ? page.bottom : page.right;
  const auto free = std::ranges::find_if(guides, [=](int place) { return place < low || place > high; });
  return free == guides.end() ? std::nullopt : std::optional(int(free - guides.begin()));
}

void CommitGuide(const GuideLine& guide) {
  if (guide.kind == GuideKind::HorizontalRuler || guide.kind == GuideKind::VerticalRuler) {
    LayoutRecord& record = guide.owner.list->layout;
    (guide.kind == GuideKind::HorizontalRuler ? record.horizontalGuides : record.verticalGuides)[guide.index] =
        guide.place;
    return;
  }
  LayoutBlocks layout = layoutOf(guide.owner);
  switch (guide.kind) {
    case GuideKind::LeftColumnEdge:
      layout.leftColumnEdge = guide.place;
      break;
    case GuideKind::RightColumnEdge:
      layout.rightColumnEdge = guide.place;
      break;
    case GuideKind::Gutter:
      layout.gutters[guide.index] = {guide.place, guide.place + guide.gutterWidth};
      break;
    case GuideKind::ColumnTop:
      layout.columns[guide.index].top = guide.place;
      break;
    case GuideKind::ColumnBottom:
      layout.columns[guide.index].bottom = guide.place;
      break;
    default:
      return;
  }
  followSides(layout, layoutOf(guide.owner));
  setLayout(guide.owner, layout);
}

}  // namespace fv
