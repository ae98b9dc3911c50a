#include "platform/graphics/scaled_surface.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/graphics/pixels/pen_strokes.h"

namespace fv {

namespace {

bool isWhole(PointF p) {
  constexpr double Close = 1e-6;
  return std::abs(p.x - std::round(p.x)) < Close && std::abs(p.y - std::round(p.y)) < Close;
}

// From corner to corner of an outline that is one rectangle.
std::optional<RectF> rectangleOf(const Path& outline) {
  const std::vector<PointF>& p = outline.points;
  if (p.size() < 4 || p.size() > 5 || (p.size() == 5 && !(p[4] == p[0]))) return std::nullopt;
  const bool flatFirst = p[0].y == p[1].y && p[1].x == p[2].x && p[2].y == p[3].y && p[3].x == p[0].x;
  const bool uprightFirst = p[0].x == p[1].x && p[1].y == p[2].y && p[2].x == p[3].x && p[3].y == p[0].y;
  if (!flatFirst && !uprightFirst) return std::nullopt;
  return RectF{std::min(p[0].x, p[2].x), std::min(p[0].y, p[2].y), std::max(p[0].x, p[2].x), std::max(p[0].y, p[2].y)};
}

}  // namespace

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

static BrushGrid scaled(const BrushGrid& grid, double scale) {
  return {grid.dot * scale, {grid.origin.x * scale, grid.origin.y * scale}};
}

void ScaledSurface::setBrushGrid(const BrushGrid& grid) { pixels_->setBrushGrid(scaled(grid, scale_)); }
BrushGrid ScaledSurface::brushGrid() const { return scaled(pixels_->brushGrid(), 1 / scale_); }

void ScaledSurface::path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) {
  if (scale_ == 1) return pixels_->path(path, pen, brush, rule);
  if (brush.style != BrushStyle::None) pixels_->path(path, Pen::none(), brush, rule);
  if (pen.style == PenStyle::None) return;
  // The line as it lies among our pixels, which no pen of the finer ones would meet.
  const Matrix before = pixels_->mapping();
  Path outline = path;
  for (PointF& p : outline.points) p = mapping().map(p);
  pixels_->setMapping(Matrix::scaling(scale_, scale_));
  const Path area = penArea(outline, pen, facts().dotsPerInchX);
  if (const std::optional<RectF> straight = rectangleOf(area))
    rectangle(*straight, Pen::none(), Brush::solid(pen.color));
  else
    pixels_->path(area, Pen::none(), Brush::solid(pen.color), FillRule::Winding);
  pixels_->setMapping(before);
}

void ScaledSurface::rectangle(const RectF& rect, const Pen& pen, const Brush& brush) {
  const Matrix ours = mapping();
  const PointF p = ours.map({rect.left, rect.top}), q = ours.map({rect.right, rect.bottom});
  const bool plain = pen.style == PenStyle::None || pen.style == PenStyle::Solid;
  if (scale_ == std::floor(scale_) || !plain || !ours.keepsRectangles() || !isWhole(p) || !isWhole(q))
    return Surface::rectangle(rect, pen, brush);
  // A thin line is as thick everywhere, and one at the end of all leaves nothing free behind it.
  constexpr double Thin = 3;
  const auto thickness = [this](double width) { return std::max(1., std::floor(width * scale_)); };
  const auto side = [&](double from, double to, int end) {
    const double first = std::round(std::min(from, to) * scale_), width = std::abs(to - from);
    const double last = std::max(from, to) >= std::floor(end / scale_) ? end : std::round(std::max(from, to) * scale_);
    if (width == 0 || width > Thin) return std::pair{first, last};
    return last == end ? std::pair{last - thickness(width), last} : std::pair{first, first + thickness(width)};
  };
  const Size all = pixels_->facts().size;
  const auto [left, right] = side(p.x, q.x, all.width);
  const auto [top, bottom] = side(p.y, q.y, all.height);
  Pen line = pen;
  line.width = thickness(penWidth(pen));
  const Matrix before = pixels_->mapping();
  pixels_->setMapping({});
  pixels_->rectangle({left, top, right, bottom}, line, brush);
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
