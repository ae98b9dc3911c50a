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

void drawHotSpot(const DrawContext& context, const std::vector<Point>& corners) {
  if (context.target != DrawTarget::Screen || (viewWords().viewModes & ViewModeBits::PrintPreview)) return;
  Polygon polygon;
  for (const Point corner : corners) polygon.push_back(context.mapping.toDevice(corner));
  context.surface.polygon(polygon, {PenStyle::Dashed, pageMarks.link},
                          Brush::solid(pageMarks.link.withAlpha(std::uint8_t(pageMarks.hotSpotTint))),
                          FillRule::Winding);
}

void DrawWrapOutline(const DrawContext& context, PageObject& outline) {
  const std::vector<Point> points = CopyWrapOutlinePoints(&outline);
  if (points.size() < 2 || context.target != DrawTarget::Screen || isHotSpot(outline)) return;
  Polygon polygon;
  for (const Point point : points) polygon.push_back(context.mapping.toDevice(point));
  context.surface.polygon(polygon, {PenStyle::Solid, pageMarks.frames}, Brush::none());
}

static constexpr int DashLength = 3;

// Lines between one point and the next, and handles on some of them. No pixel is drawn twice, or the two would mix.
static void drawLinesAndPoints(Surface& marks, std::span<const Point> line, std::span<const Point> points,
                               bool hotSpot) {
  const Color color = hotSpot ? pageMarks.link : pageMarks.selection;
  static constexpr int Reach = pageMarks.pointSize / 2 + 1;  // with the halo
  MarkShape handles;
  const int level = marks.save();
  for (Point point : points) {
    const Point at = DocToScreenPoint(point);
    handles.addHandle(at, pageMarks.pointSize, color, pageMarks.handleInside);
    marks.clipRect(RectF(at.x - Reach, at.y - Reach, at.x + Reach + 1, at.y + Reach + 1), ClipMode::Exclude);
  }
  for (std::size_t i = 1; i < line.size(); ++i) {
    const Point from = DocToScreenPoint(line[i - 1]), to = DocToScreenPoint(line[i]);
    if (hotSpot) {
      marks.line(from, to, {PenStyle::Solid, color});
    } else {
      DrawDashedSegment(marks, from, to, DashLength, color);
    }
  }
  marks.restore(level);
  handles.draw(marks);
}

void DrawOutlineHandles(const PageObject* outline) {
  if (!outline) return;
  if (!outline->isOutline()) return ReportInternalError(ErrorCode::DrawOutlineHandles7317);
  if (isMarkShown(MarkKind::OutlinePoints, outline->id)) return hideMark(MarkKind::OutlinePoints, outline->id);
  showMark(MarkKind::OutlinePoints, outline->id,
           [points = CopyWrapOutlinePoints(outline), hotSpot = isHotSpot(*outline)](Surface& marks) {
             std::vector<Point> line = points;
             if (!points.empty()) line.push_back(points.front());
             drawLinesAndPoints(marks, line, points, hotSpot);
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
    const std::size_t moving = std::min<std::size_t>(2, points.size() - 1);
    drawLinesAndPoints(marks, points, std::span(points).subspan(1, moving), hotSpot);
  });
}

}  // namespace fv
