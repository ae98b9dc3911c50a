#include "platform/graphics/paper_surface.h"

#include "platform/graphics/qt_paths.h"
#include "platform/graphics/raster_operations.h"

namespace fv {

constexpr std::uint32_t Paper = 0xFFFFFFFF;

Color grayOf(Color color) {
  const auto gray = std::uint8_t((color.red * 299 + color.green * 587 + color.blue * 114 + 500) / 1000);
  return {gray, gray, gray, color.alpha};
}

void PaperSurface::path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) {
  if (path.empty() || clipBounds().empty()) return;
  if (brush.style == BrushStyle::None || brush.style == BrushStyle::Solid || brush.style == BrushStyle::Pattern) {
    return draw(path, pen, brush, rule);
  }
  drawHatch(path, brush, rule);
  if (pen.style != PenStyle::None) draw(path, pen, Brush::none(), rule);
}

// On the places where a picture has the pixels of the hatch, as true lines.
void PaperSurface::drawHatch(const Path& path, const Brush& brush, FillRule rule) {
  if (brush.background.alpha) draw(path, Pen::none(), Brush::solid(brush.background), rule);
  const int level = save();
  clipPath(path, rule, ClipMode::Intersect);
  setMapping({});
  const int dot = dotsOfBrush(facts().dotsPerInchX), cell = 8 * dot;
  const Rect bounds = clipBounds();
  const auto below = [&](int v) { return (v >= 0 ? v / cell : (v - cell + 1) / cell) * cell; };
  const BrushStyle style = brush.style;
  Path upright, slanted;
  const auto line = [](Path& lines, int x0, int y0, int x1, int y1) {
    lines.moveTo(Point{x0, y0});
    lines.lineTo(Point{x1, y1});
  };
  if (style == BrushStyle::Horizontal || style == BrushStyle::Cross) {
    for (int y = below(bounds.top) + 3 * dot + dot / 2; y < bounds.bottom + dot; y += cell) {
      line(upright, bounds.left, y, bounds.right, y);
    }
  }
  if (style == BrushStyle::Vertical || style == BrushStyle::Cross) {
    for (int x = below(bounds.left) + 3 * dot + dot / 2; x < bounds.right + dot; x += cell) {
      line(upright, x, bounds.top, x, bounds.bottom);
    }
  }
  Pen pen{PenStyle::Solid, brush.color, double(dot)};
  if (!upright.empty()) draw(upright, pen, Brush::none(), rule);
  pen.width = dot * 0.7071;  // as dark as the others
  const int height = bounds.height();
  if (style == BrushStyle::Falling || style == BrushStyle::SlantedCross) {
    for (int d = below(bounds.left - bounds.bottom); d < bounds.right - bounds.top + cell; d += cell) {  // x - y
      line(slanted, bounds.top + d, bounds.top, bounds.top + height + d, bounds.bottom);
    }
  }
  if (style == BrushStyle::Rising || style == BrushStyle::SlantedCross) {
    const int toPixel = dot == 1;  // the thinnest pen runs through the middle of pixels
    for (int d = below(bounds.left + bounds.top); d < bounds.right + bounds.bottom + cell; d += cell) {  // x + y
      line(slanted, d - toPixel - bounds.top, bounds.top, d - toPixel - bounds.bottom, bounds.bottom);
    }
  }
  if (!slanted.empty()) draw(slanted, pen, Brush::none(), rule);
  restore(level);
}

void PaperSurface::image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) {
  blit(target, picture, nullptr, source, style);
}

void PaperSurface::maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) {
  blit(target, picture, &mask, source, {});
}

void PaperSurface::blit(const RectF& target, const Image& picture, const Image* mask, const Rect& source,
                        const BlitStyle& style) {
  const Rect part = source.intersected({0, 0, picture.width(), picture.height()});
  if (part.empty() || target.width() == 0 || target.height() == 0 || clipBounds().empty()) return;
  const int number = pictures_.number(picture, mask, part, style);
  if (number < 0) return;
  const double scaleX = target.width() / source.width(), scaleY = target.height() / source.height();
  const Matrix matrix{part.width() * scaleX,
                      0,
                      0,
                      part.height() * scaleY,
                      target.left + (part.left - source.left) * scaleX,
                      target.top + (part.top - source.top) * scaleY};
  place(number, matrix.then(mapping()), style.smooth);
}

void PaperSurface::patternBlit(const RectF& target, const Brush& pattern, BlitRule blitRule) {
  const auto shown = [&](Color color) {
    const std::uint32_t result = blitBits(pixelOf(color), Paper, Paper, blitRule);
    const Color mixed{std::uint8_t(result >> 16), std::uint8_t(result >> 8), std::uint8_t(result)};
    return readsTarget(blitRule) && mixed == White ? White.withAlpha(0) : mixed;
  };
  Brush brush = pattern;
  const std::uint8_t table = truthTable(blitRule);
  if (table >> 4 == (table & 15)) brush.style = BrushStyle::Solid;  // the pattern plays no part
  brush.color = shown(pattern.color);
  brush.background = shown(pattern.background);
  Path area;
  area.addRect(target);
  const PenRule before = state_.rule;
  state_.rule = PenRule::Copy;
  path(area, Pen::none(), brush, FillRule::Winding);
  state_.rule = before;
}

Color PaperSurface::onPaper(Color color) const {
  switch (rule()) {
    case PenRule::Copy:
    case PenRule::NotXor:
      return color;
    case PenRule::NotCopy:
      return {std::uint8_t(~color.red), std::uint8_t(~color.green), std::uint8_t(~color.blue)};
    case PenRule::White:
      return White;
    case PenRule::Mark:
    case PenRule::Keep:
    case PenRule::Merge:
      break;
  }
  return color.withAlpha(0);
}

Path PaperSurface::clipOutline(const ClipStep& step) const {
  if (step.mode == ClipMode::Intersect) return step.outline;
  Path outside;
  outside.addRect(device());
  outside.add(step.rule == FillRule::Winding ? fromQt(toQt(step.outline, step.rule).simplified()) : step.outline);
  return outside;
}

}  // namespace fv
