#include "platform/graphics/drawing_list.h"

#include "platform/graphics/image_surface.h"

namespace fv {

void DrawingList::drawOn(Surface& surface) const {
  for (const auto& call : calls_) call(surface);
}

// ---- State: levels count alike here and there

int DrawingList::save() {
  keep([](Surface& surface) { surface.save(); });
  return StatefulSurface::save();
}

void DrawingList::restore(int level) {
  keep([=](Surface& surface) { surface.restore(level); });
  StatefulSurface::restore(level);
}

void DrawingList::clipRect(const RectF& rect, ClipMode mode) {
  keep([=](Surface& surface) { surface.clipRect(rect, mode); });
  StatefulSurface::clipRect(rect, mode);
}

void DrawingList::clipPath(const Path& path, FillRule rule, ClipMode mode) {
  keep([=](Surface& surface) { surface.clipPath(path, rule, mode); });
  StatefulSurface::clipPath(path, rule, mode);
}

void DrawingList::clipRegion(const Region& region) {
  keep([=](Surface& surface) { surface.clipRegion(region); });
  StatefulSurface::clipRegion(region);
}

void DrawingList::resetClip(int level) {
  keep([=](Surface& surface) { surface.resetClip(level); });
  StatefulSurface::resetClip(level);
}

void DrawingList::setMapping(const Matrix& matrix) {
  keep([=](Surface& surface) { surface.setMapping(matrix); });
  StatefulSurface::setMapping(matrix);
}

void DrawingList::setRule(PenRule rule) {
  keep([=](Surface& surface) { surface.setRule(rule); });
  StatefulSurface::setRule(rule);
}

void DrawingList::setBrushGrid(const BrushGrid& grid) {
  keep([=](Surface& surface) { surface.setBrushGrid(grid); });
  StatefulSurface::setBrushGrid(grid);
}

// ---- Drawing

void DrawingList::path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) {
  keep([=](Surface& surface) { surface.path(path, pen, brush, rule); });
}

void DrawingList::polygon(std::span<const PointF> points, const Pen& pen, const Brush& brush, FillRule rule) {
  keep([=, points = std::vector(points.begin(), points.end())](Surface& surface) {
    surface.polygon(points, pen, brush, rule);
  });
}

void DrawingList::polyline(std::span<const PointF> points, const Pen& pen) {
  keep([=, points = std::vector(points.begin(), points.end())](Surface& surface) { surface.polyline(points, pen); });
}

void DrawingList::rectangle(const RectF& rect, const Pen& pen, const Brush& brush) {
  keep([=](Surface& surface) { surface.rectangle(rect, pen, brush); });
}

void DrawingList::image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) {
  keep([=](Surface& surface) { surface.image(target, picture, source, style); });
}

void DrawingList::maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) {
  keep([=](Surface& surface) { surface.maskedImage(target, picture, mask, source); });
}

void DrawingList::patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) {
  keep([=](Surface& surface) { surface.patternBlit(target, pattern, rule); });
}

void DrawingList::text(PointF baseline, std::u32string_view characters, std::span<const double> advances,
                       const Font& font, Color color) {
  keep([=, characters = std::u32string(characters), advances = std::vector(advances.begin(), advances.end())](
           Surface& surface) { surface.text(baseline, characters, advances, font, color); });
}

void DrawingList::label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) {
  keep([=, text = std::string(text)](Surface& surface) { surface.label(rect, text, color, style); });
}

Size DrawingList::labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const {
  Image none(1, 1, 32);
  return makeImageSurface(none, {facts_.dotsPerInchX, {}})->labelSize(text, style, maxWidth);
}

}  // namespace fv
