#include "platform/graphics/scaled_surface.h"

#include <cmath>

#include "platform/graphics/pen_strokes.h"

namespace fv {

Rect scaled(const Rect& rect, double scale) {
  const auto low = [&](int v) { return int(std::floor(v * scale + 1e-6)); };
  const auto high = [&](int v) { return int(std::ceil(v * scale - 1e-6)); };
  return {low(rect.left), low(rect.top), high(rect.right), high(rect.bottom)};
}

void ScaledSurface::reset(std::unique_ptr<Surface> pixels, double scale) {
  const Matrix mapping = pixels_ ? this->mapping() : Matrix();
  const PenRule rule = pixels_ ? pixels_->rule() : PenRule::Copy;
  pixels_ = std::move(pixels);
  scale_ = scale;
  setMapping(mapping);
  setRule(rule);
}

DeviceFacts ScaledSurface::facts() const {
  DeviceFacts facts = pixels_->facts();
  const Rect all = scaled({0, 0, facts.size.width, facts.size.height}, 1 / scale_);
  facts.size = {all.right, all.bottom};
  facts.paper = all;
  facts.dotsPerInchX /= scale_;
  facts.dotsPerInchY /= scale_;
  facts.fineness = scale_;
  return facts;
}

void ScaledSurface::clipRegion(const Region& region) {
  Region pixels;
  for (const Rect& rect : region.rects()) pixels = pixels.united(scaled(rect, scale_));
  pixels_->clipRegion(pixels);
}

void ScaledSurface::setMapping(const Matrix& matrix) {
  pixels_->setMapping(matrix.then(Matrix::scaling(scale_, scale_)));
}

Matrix ScaledSurface::mapping() const { return pixels_->mapping().then(Matrix::scaling(1 / scale_, 1 / scale_)); }

void ScaledSurface::path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) {
  if (scale_ == 1) return pixels_->path(path, pen, brush, rule);
  if (brush.style != BrushStyle::None) pixels_->path(path, Pen::none(), brush, rule);
  if (pen.style == PenStyle::None) return;
  // The line as it lies among our pixels, which no pen of the finer ones would meet.
  const Matrix before = pixels_->mapping();
  Path outline = path;
  for (PointF& p : outline.points) p = mapping().map(p);
  pixels_->setMapping(Matrix::scaling(scale_, scale_));
  pixels_->path(penArea(outline, pen, facts().dotsPerInchX), Pen::none(), Brush::solid(pen.color), FillRule::Winding);
  pixels_->setMapping(before);
}

// The letters of the interface grow with the picture's resolution, so their rectangle must grow alike.
void ScaledSurface::label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) {
  const Matrix before = pixels_->mapping();
  pixels_->setMapping(Matrix::scaling(1 / scale_, 1 / scale_).then(before));
  pixels_->label(scaled(rect, scale_), text, color, style);
  pixels_->setMapping(before);
}

Size ScaledSurface::labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const {
  const Size size = pixels_->labelSize(text, style, int(maxWidth * scale_));
  const Rect all = scaled({0, 0, size.width, size.height}, 1 / scale_);
  return {all.right, all.bottom};
}

}  // namespace fv
