#include "drawing/outline_marks.h"

#include "drawing/mark_shape.h"
#include "drawing/page_marks.h"
#include "drawing/selection_marks.h"
#include "drawing/view_marks.h"
#include "model/edit_state.h"
#include "model/identifiers.h"
#include "model/object_geometry.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

static const PageObject* ownerOf(const PageObject& outline) {
  return ResolveObjectHandle(outline.as<OutlineData>()->ownerId);
}

static bool isHotSpot(const PageObject& outline) {
  const PageObject* owner = ownerOf(outline);
  return owner && (owner->viewFlags & ViewFlags::HotSpot);
}

std::vector<Point> CopyWrapOutlinePoints(const PageObject* outline) {
  const OutlineData* data = outline ? outline->as<OutlineData>() : nullptr;
  if (!data) return {};
  std::vector<Point> points = data->points;
  PositionObjectOnPage(ownerOf(*outline), points, true);
  return points;
}

void DrawWrapOutline(const DrawContext& context, PageObject& outline) {
  Polygon polygon;
  for (Point point : CopyWrapOutlinePoints(&outline)) polygon.push_back(context.mapping.toDevice(point));
  if (polygon.size() < 2 || context.target != DrawTarget::Screen) return;
  if (isHotSpot(outline)) {
    context.surface.polygon(polygon, {PenStyle::Dashed, pageMarks.link},
                            Brush::solid(pageMarks.link.withAlpha(std::uint8_t(pageMarks.hotSpotTint))),
                            FillRule::Winding);
  } else {
    context.surface.polygon(polygon, {PenStyle::Solid, pageMarks.frames}, Brush::none());
  }
}

static constexpr int DashLength = 3;

static void drawEdge(Surface& marks, Point from, Point to, bool hotSpot) {
  const Point start = DocToScreenPoint(from), end = DocToScreenPoint(to);
  if (hotSpot) {
    marks.line(start, end, {PenStyle::Solid, pageMarks.link});
  } else {
    DrawDashedSegment(marks, start, end, DashLength, pageMarks.selection);
  }
}

static void drawPoints(Surface& marks, std::span<const Point> points, Color color) {
  MarkShape shape;
  for (Point point : points)
    shape.addHandle(DocToScreenPoint(point), pageMarks.pointSize, color, pageMarks.handleInside);
  shape.draw(marks);
}

static Color pointColor(bool hotSpot) { return hotSpot ? pageMarks.link : pageMarks.selection; }

void DrawOutlineHandles(const PageObject* outline) {
  if (!outline) return;
  if (!outline->isOutline()) return ReportInternalError(ErrorCode::DrawOutlineHandles7317);
  if (isMarkShown(MarkKind::OutlinePoints, outline->id)) return hideMark(MarkKind::OutlinePoints, outline->id);
  showMark(MarkKind::OutlinePoints, outline->id,
           [points = CopyWrapOutlinePoints(outline), hotSpot = isHotSpot(*outline)](Surface& marks) {
             for (std::size_t i = 0; i < points.size(); ++i) {
               drawEdge(marks, points[i], points[(i + 1) % points.size()], hotSpot);
             }
             drawPoints(marks, points, pointColor(hotSpot));
           });
}

std::vector<int> pointsAround(int picked, int count, int outlineEditState) {
  static constexpr int AddingFirst = 5, AddingLast = 2;  // such an outline is still open
  const int shown = outlineEditState == AddingLast ? 3 : outlineEditState == AddingFirst ? 2 : 4;
  std::vector<int> points;
  for (int i = 0; i < std::min(shown, count); ++i) points.push_back((picked - 2 + i + count) % count + 1);
  return points;
}

void TrackOutlinePoint(const PageObject* outline, int picked) {
  hideMark(MarkKind::RubberBand);
  const std::vector<Point> all = CopyWrapOutlinePoints(outline);
  if (picked < 1 || picked > int(all.size())) return;
  std::vector<Point> points;
  for (int i : pointsAround(picked, int(all.size()), toolState().outlineEditState)) points.push_back(all[i - 1]);
  showMark(MarkKind::RubberBand, NoObject, [points, hotSpot = isHotSpot(*outline)](Surface& marks) {
    for (std::size_t i = 1; i < points.size(); ++i) drawEdge(marks, points[i - 1], points[i], hotSpot);
    drawPoints(marks, std::span(points).subspan(1, std::min<std::size_t>(2, points.size() - 1)), pointColor(hotSpot));
  });
}

}  // namespace fv
