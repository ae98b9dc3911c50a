/*
 * Turns simple shapes into outlines for path, the one call here that draws. polygon closes its
 * outline and polyline leaves it open; line goes through polyline, fillRect through rectangle.
 * Only rectangle touches shared state: it draws in device pixels under an identity mapping, then
 * puts the caller's mapping back.
 */
#include "platform/graphics/surface.h"

#include <cmath>

namespace fv {

void Surface::polygon(std::span<const PointF> points, const Pen& pen, const Brush& brush, FillRule rule) {
  Path outline;
  for (const PointF& point : points) outline.empty() ? outline.moveTo(point) : outline.lineTo(point);
  if (outline.empty()) return;
  outline.close();
  path(outline, pen, brush, rule);
}

void Surface::polyline(std::span<const PointF> points, const Pen& pen) {
  Path outline;
  for (const PointF& point : points) outline.empty() ? outline.moveTo(point) : outline.lineTo(point);
  if (!outline.empty()) path(outline, pen, Brush::none());
}

void Surface::line(PointF from, PointF to, const Pen& pen) {
  const PointF points[] = {from, to};
  polyline(points, pen);
}

void Surface::fillRect(const RectF& rect, const Brush& brush) { rectangle(rect, Pen::none(), brush); }

void Surface::rectangle(const RectF& rect, const Pen& pen, const Brush& brush) {
  Path outline;
  const Matrix mapped = mapping();
  if (pen.style == PenStyle::None || !mapped.keepsRectangles()) {
    outline.addRect(rect);
    return path(outline, pen, brush);
  }
  // Pens are measured in device pixels, so the place of the line inside the rectangle is too.
  const PointF p = mapped.map({rect.left, rect.top}), q = mapped.map({rect.right, rect.bottom});
  const double left = std::min(p.x, q.x), top = std::min(p.y, q.y);
  const double right = std::max(p.x, q.x), bottom = std::max(p.y, q.y);
  // At least one pixel, but no more than the box holds: a pen of 5 on a box 3 high becomes 3.
  const double width = std::min({std::max(pen.width, 1.0), right - left, bottom - top});
  if (width <= 0) return;
  // For a width of 3, before is 1 and after 2: a box from 0 to 10 gets its outline from 1 to 8,
  // and the pen covers 0 to 3 and 7 to 10.
  const double before = width == std::round(width) ? std::floor(width / 2) : width / 2;
  const double after = width - before;
  // The corners are mapped already; under the old mapping path would map them again.
  setMapping({});
  if (brush.style != BrushStyle::None && right - left > 2 * width && bottom - top > 2 * width) {
    Path inside;
    inside.addRect({left + width, top + width, right - width, bottom - width});
    path(inside, Pen::none(), brush);
  }
  Pen line = pen;
  line.width = width;
  line.join = PenJoin::Miter;
  outline.addRect({left + before, top + before, right - after, bottom - after});
  path(outline, line, Brush::none());
  setMapping(mapped);
}

}  // namespace fv
