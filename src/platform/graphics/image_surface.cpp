#include "platform/graphics/image_surface.h"

#include <QPainter>
#include <cmath>

#include "platform/graphics/fonts/interface_text.h"
#include "platform/graphics/fonts/letter_shapes.h"
#include "platform/graphics/pixels/coverage.h"
#include "platform/graphics/pixels/pen_strokes.h"
#include "platform/graphics/pixels/picture_sampler.h"
#include "platform/graphics/pixels/qt_paths.h"
#include "platform/graphics/pixels/qt_values.h"
#include "platform/graphics/pixels/raster_operations.h"
#include "platform/graphics/pixels/surface_state.h"

namespace fv {

namespace {

// Letters above this height in pixels are drawn as shapes: few repeat, and their pictures are large.
constexpr double LargeLetter = 200;

std::uint8_t product(std::uint8_t a, std::uint8_t b) { return std::uint8_t((a * b + 127) / 255); }

// How much of each pixel the clip leaves, inside its bounds.
struct ClipMask {
  Rect bounds;
  std::vector<std::uint8_t> cover;

  std::uint8_t* row(int y) { return cover.data() + std::size_t(y - bounds.top) * std::size_t(bounds.width()); }
  const std::uint8_t* row(int y) const { return const_cast<ClipMask*>(this)->row(y); }
};

const ClipMask& maskOf(const ClipStep& step) {
  if (step.prepared) return *static_cast<const ClipMask*>(step.prepared.get());
  auto mask = std::make_shared<ClipMask>();
  mask->bounds = step.bounds;
  const std::size_t width = std::size_t(step.bounds.width());
  const bool exclude = step.mode == ClipMode::Exclude;
  mask->cover.assign(width * std::size_t(step.bounds.height()), exclude ? 255 : 0);
  if (!mask->cover.empty()) {
    Coverage coverage(step.bounds);
    coverage.add(step.outline);
    coverage.forEachRow(step.rule, !step.wholePixels, [&](int y, std::span<const CoveredRun> runs) {
      for (const CoveredRun& run : runs) {
        std::fill_n(mask->row(y) + run.x - step.bounds.left, run.length, exclude ? 255 - run.cover : run.cover);
      }
    });
    if (step.before && !step.before->rectangle) {
      const ClipMask& before = maskOf(*step.before);
      for (int y = step.bounds.top; y < step.bounds.bottom; ++y) {
        std::uint8_t* row = mask->row(y);
        const std::uint8_t* above = before.row(y) + step.bounds.left - before.bounds.left;
        for (std::size_t x = 0; x < width; ++x) row[x] = product(row[x], above[x]);
      }
    }
  }
  step.prepared = mask;
  return *mask;
}

// The colors of a brush, pixel by pixel.
class BrushPixels {
 public:
  BrushPixels(const Brush& brush, const BrushGrid& grid)
      : brush_(brush), color_(pixelOf(brush.color)), background_(pixelOf(brush.background)), grid_(grid) {}

  bool plain() const { return brush_.style == BrushStyle::Solid; }
  std::uint32_t color() const { return color_; }
  std::uint32_t at(int x, int y) const { return plain() || brushBit(brush_, x, y, grid_) ? color_ : background_; }

 private:
  Brush brush_;
  std::uint32_t color_, background_;
  BrushGrid grid_;
};

class ImageSurface final : public StatefulSurface {
 public:
  ImageSurface(Image& image, ImageSurfaceOptions options) : image_(image), options_(std::move(options)) {}

  DeviceFacts facts() const override {
    const Size size = image_.size();
    return {size, {0, 0, size.width, size.height}, options_.dotsPerInch, options_.dotsPerInch, image_.bits() != 1,
            false};
  }

  void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) override {
    if (brush.style != BrushStyle::None) fill(path, mapping(), rule, brush);
    if (pen.style == PenStyle::None) return;
    fill(penArea(mapped(path, mapping()), pen, options_.dotsPerInch), {}, FillRule::Winding, Brush::solid(pen.color));
  }

  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override {
    blit(target, picture, source, style);
  }

  // As one picture: pixels that are left out must not darken those beside them when the size changes.
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override {
    Image shown = Image::create(picture.width(), picture.height(), 32);
    for (int y = 0; y < shown.height(); ++y) {
      for (int x = 0; x < shown.width(); ++x) {
        if (mask.bit(x, y)) shown.setColor(x, y, picture.color(x, y));
      }
    }
    blit(target, shown, source, {});
  }

  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override {
    BlitStyle style;
    style.rule = rule;
    style.pattern = pattern;
    Image white(1, 1, 1);
    white.fill(White);
    blit(target, white, {0, 0, 1, 1}, style);
  }

  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override {
    const Rect bounds = clipBounds();
    if (bounds.empty() || font.size <= 0) return;
    const LetterStyle style = letterStyle(font, mapping());
    const bool large = font.size * std::sqrt(std::abs(style.letters.determinant())) > LargeLetter;
    LetterMasks::Set* set = large ? nullptr : &letterMasks().set(style, font.size);
    Rect touched{bounds.right, bounds.bottom, bounds.left, bounds.top};
    double along = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      const PointF step = letterStep(font, along);
      const PointF at = mapping().map({baseline.x + step.x, baseline.y + step.y});
      if (i < advances.size()) along += advances[i];
      if (!(std::abs(at.x) < 1e7 && std::abs(at.y) < 1e7)) continue;
      if (large) {
        fill(letterShape(style, font.size, characters[i]), Matrix::translation(at.x, at.y), FillRule::Winding,
             Brush::solid(color));
        continue;
      }
      const int x = int(std::floor(at.x * 4 + 0.5)), y = int(std::floor(at.y * 4 + 0.5));
      const LetterMask& mask = letterMasks().mask(*set, characters[i], x & 3, y & 3);
      const Rect box{(x >> 2) + mask.left, (y >> 2) + mask.top, (x >> 2) + mask.left + mask.width,
                     (y >> 2) + mask.top + mask.height};
      const Rect seen = box.intersected(bounds);
      if (seen.empty()) continue;
      for (int row = seen.top; row < seen.bottom; ++row) {
        drawCovered(seen.left, row, seen.width(),
                    mask.cover.data() + std::size_t(row - box.top) * std::size_t(mask.width) + (seen.left - box.left),
                    color);
      }
      touched = {std::min(touched.left, seen.left), std::min(touched.top, seen.top),
                 std::max(touched.right, seen.right), std::max(touched.bottom, seen.bottom)};
    }
    tell(touched);
  }

  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override {
    const Rect bounds = clipBounds();
    if (bounds.empty() || rect.empty()) return;
    QImage view = viewOf(image_);
    if (image_.bits() == 1) view.setColorTable({0xFF000000, 0xFFFFFFFF});
    QPainter painter(&view);
    QRegion clip;
    if (state_.steps) {
      for (const Rect& r : state_.clip.rects()) clip += toQt(r);
      painter.setClipRegion(clip);
    }
    painter.setTransform(toQt(mapping()));
    drawInterfaceText(painter, rect, text, color, style, options_.dotsPerInch);
    tell(fromQt(toQt(mapping()).mapRect(toQt(rect))).intersected(bounds));
  }

  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override {
    return interfaceTextSize(text, style, maxWidth, options_.dotsPerInch);
  }

  bool postScript(std::string_view) override { return false; }

 private:
  void tell(const Rect& touched) {
    if (options_.touched && !touched.empty()) options_.touched(touched);
  }

  const ClipMask* clipMask() const {
    return state_.steps && !state_.steps->rectangle ? &maskOf(*state_.steps) : nullptr;
  }

  // Where the edges of level marks fall between pixels, exclusive or would give them colors of their own.
  bool keepsWholePixels() const {
    const double scale = std::hypot(mapping().a, mapping().b);
    return rule() == PenRule::Mark && scale != std::round(scale);
  }

  void fill(const Path& path, const Matrix& matrix, FillRule rule, const Brush& brush) {
    const Path outline = mapped(path, matrix);
    const Rect area = pixelsOf(boxOf(outline.points), clipBounds());
    if (area.empty()) return;
    Coverage coverage(area);
    coverage.add(outline);
    const BrushPixels pixels(brush, gridInForce());
    const ClipMask* mask = clipMask();
    coverage.forEachRow(rule, image_.bits() != 1 && !keepsWholePixels(), [&](int y, std::span<const CoveredRun> runs) {
      for (const CoveredRun& run : runs) {
        if (!mask) {
          drawRun(run.x, y, run.length, run.cover, pixels);
          continue;
        }
        const std::uint8_t* clip = mask->row(y) - mask->bounds.left;
        for (int x = run.x, end = run.x + run.length, next; x < end; x = next) {
          for (next = x + 1; next < end && clip[next] == clip[x]; ++next) {
          }
          if (clip[x]) drawRun(x, y, next - x, product(run.cover, clip[x]), pixels);
        }
      }
    });
    tell(area);
  }

  void drawRun(int x, int y, int count, std::uint8_t cover, const BrushPixels& brush) {
    if (image_.bits() == 1) {
      if (cover < 128) return;
      if (brush.plain()) return drawDots(x, y, count, brush.color());
      for (int i = x; i < x + count; ++i) drawDots(i, y, 1, brush.at(i, y));
      return;
    }
    std::uint32_t* row = image_.pixels(y) + x;
    if (brush.plain()) return drawPixels(row, count, brush.color(), cover, rule());
    for (int i = 0; i < count; ++i) {
      const std::uint32_t pixel = brush.at(x + i, y);
      if (pixel >> 24) drawPixels(row + i, 1, pixel, cover, rule());
    }
  }

  // In a picture of 1 bit, where a color is white or black or leaves no trace.
  void drawDots(int x, int y, int count, std::uint32_t pixel) {
    if (pixel >> 24 < 128) return;
    const bool white = (pixel & 255) + (pixel >> 8 & 255) + (pixel >> 16 & 255) >= 384;
    drawBits(image_.row(y), x, count, white, rule());
  }

  // A row of letters; the clip takes its part here.
  void drawCovered(int x, int y, int count, const std::uint8_t* cover, Color color) {
    const ClipMask* mask = clipMask();
    if (mask) {
      cut_.assign(cover, cover + count);
      const std::uint8_t* clip = mask->row(y) + x - mask->bounds.left;
      for (int i = 0; i < count; ++i) cut_[std::size_t(i)] = product(cut_[std::size_t(i)], clip[i]);
      cover = cut_.data();
    }
    if (image_.bits() != 1) return drawPixels(image_.pixels(y) + x, count, pixelOf(color), cover, rule());
    for (int i = 0; i < count; ++i) {
      if (cover[i] >= 128) drawDots(x + i, y, 1, pixelOf(color));
    }
  }

  void blit(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) {
    if (picture.isNull() || source.empty() || target.width() == 0 || target.height() == 0) return;
    RectF to = target;
    Matrix placed = mapping();
    if (placed.keepsRectangles() && placed.b == 0) {  // straight sides come to lie on whole pixels
      const PointF p = placed.map({to.left, to.top}), q = placed.map({to.right, to.bottom});
      to = {std::round(p.x), std::round(p.y), std::round(q.x), std::round(q.y)};
      if (to.width() == 0) to.right += q.x < p.x ? -1 : 1;
      if (to.height() == 0) to.bottom += q.y < p.y ? -1 : 1;
      placed = {};
    }
    const double scaleX = to.width() / source.width(), scaleY = to.height() / source.height();
    const Matrix matrix =
        Matrix{scaleX, 0, 0, scaleY, to.left - source.left * scaleX, to.top - source.top * scaleY}.then(placed);

    Path outline;
    outline.addRect(to);
    const Rect area = clipBounds();
    if (area.empty()) return;
    Coverage coverage(area);
    coverage.add(outline, placed);
    BlitStyle colors = style;
    if (image_.bits() == 1 && picture.bits() == 1) colors.foreground = Black, colors.background = White;
    const PictureSampler pixels(picture, source, matrix, colors, area);
    const BrushPixels pattern(style.pattern, gridInForce());
    const ClipMask* clip = clipMask();
    const std::size_t width = std::size_t(area.width());
    std::vector<std::uint32_t> row(width), patternRow(width, pattern.color());
    std::vector<std::uint8_t> cover(width);
    Rect touched{area.right, area.bottom, area.left, area.top};
    coverage.forEachRow(FillRule::Winding, image_.bits() != 1, [&](int y, std::span<const CoveredRun> runs) {
      const int left = runs.front().x, right = runs.back().x + runs.back().length, count = right - left;
      std::fill_n(cover.begin(), count, 0);
      for (const CoveredRun& run : runs) std::fill_n(cover.begin() + run.x - left, run.length, run.cover);
      if (clip) {
        const std::uint8_t* clipRow = clip->row(y) + left - clip->bounds.left;
        for (int i = 0; i < count; ++i) cover[std::size_t(i)] = product(cover[std::size_t(i)], clipRow[i]);
      }
      pixels.row(left, y, count, row.data());
      if (!pattern.plain()) {
        for (int i = 0; i < count; ++i) patternRow[std::size_t(i)] = pattern.at(left + i, y);
      }
      blitRow(left, y, count, row.data(), patternRow.data(), cover.data(), style, picture.bits() == 1);
      touched = {std::min(touched.left, left), std::min(touched.top, y), std::max(touched.right, right), y + 1};
    });
    tell(touched);
  }

  void blitRow(int x, int y, int count, const std::uint32_t* pixels, const std::uint32_t* pattern,
               const std::uint8_t* cover, const BlitStyle& style, bool fromBits) {
    if (image_.bits() != 1) {
      std::uint32_t* row = image_.pixels(y) + x;
      if (style.rule == BlitRule::SourceCopy) {
        return drawPixels(row, count, pixels, cover, rule() == PenRule::Mark ? PenRule::Mark : PenRule::Copy);
      }
      return blitPixels(row, count, pixels, pattern, cover, style.rule);
    }
    // A picture in color turns white where it has the background color.
    const std::uint32_t background = pixelOf(style.background);
    const auto bits = [](bool white) { return white ? 0xFFFFFFFFu : 0u; };
    for (int i = 0; i < count; ++i) {
      if (cover[i] < 128 || pixels[i] >> 24 < 128) continue;
      const bool source = fromBits ? (pixels[i] & 255) >= 128 : pixels[i] == background;
      const bool white =
          blitBits(bits((pattern[i] & 255) >= 128), bits(source), bits(image_.bit(x + i, y)), style.rule) & 1;
      image_.setBit(x + i, y, white);
    }
  }

  Image& image_;
  ImageSurfaceOptions options_;
  std::vector<std::uint8_t> cut_;
};

}  // namespace

std::unique_ptr<Surface> makeImageSurface(Image& image, ImageSurfaceOptions options) {
  return std::make_unique<ImageSurface>(image, std::move(options));
}

}  // namespace fv
