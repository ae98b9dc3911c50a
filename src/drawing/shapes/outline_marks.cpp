#include "drawing/shapes/outline_marks.h"

#include "drawing/page_marks.h"
#include "drawing/shapes/mark_shape.h"
#include "model/identifiers.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_lists.h"
#include "model/view_words.h"

namespace fv {

static bool isHotSpot(const PageObject& outline) {
  const PageObject* owner = outlineOwner(&outline);
  return owner && (owner->viewFlags & ViewFlags::HotSpot);
}

std::vector<Point> CopyWrapOutlinePoints(const PageObject* outline) {
  const OutlineData* data = outline ? outline->as<OutlineData>() : nullptr;
  if (!data) return {};
  std::vector<Point> points = data->points;
  PositionObjectOnPage(outlineOwner(outline), points, true);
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

std::optional<PickedPoint>& pickedOutlinePoint() { return session().part<std::optional<PickedPoint>>(); }

// The lines end at the points, since no pixel may be drawn twice.
MarkDrawer outlineMarks(const PageObject& outline) {
  const std::optional<PickedPoint>& picked = pickedOutlinePoint();
  const int full = picked && picked->outline == outline.id ? picked->index : -1;
  const Color color = isHotSpot(outline) ? pageMarks.link : pageMarks.selection;
  return [points = CopyWrapOutlinePoints(&outline), full, color](Surface& marks) {
    MarkShape handles;
    for (int i = 0; i < int(points.size()); ++i) {
      handles.addHandle(DocToScreenPoint(points[i]), pageMarks.pointSize, color,
                        i == full ? color : pageMarks.handleInside);
    }
    const int level = marks.save();
    handles.clipOut(marks);
    for (std::size_t i = 0; i < points.size(); ++i) {
      marks.line(DocToScreenPoint(points[i]), DocToScreenPoint(points[(i + 1) % points.size()]),
                 {PenStyle::Solid, color});
    }
    marks.restore(level);
    handles.draw(marks);
  };
}

}  // namespace fv
