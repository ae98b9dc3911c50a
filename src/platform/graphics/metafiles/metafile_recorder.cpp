/*
 * Turns drawing calls into metafile records; paths, pictures and text are also remembered for
 * replay. Shapes are mapped to page pixels, the written clip is brought up to date, then settings
 * and shapes go to the writer. What records cannot express takes a detour: such lines and letters
 * become filled outlines, and such pictures are drawn into a bitmap first. Half-clear pixels need
 * what lies beneath them, which is replayed from the remembered calls, so a picture is remembered
 * only after it has been written.
 */
#include "platform/graphics/metafiles/metafile_recorder.h"

#include <cmath>
#include <numbers>

#include "platform/graphics/fonts/letter_shapes.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/metafiles/metafile_writer.h"
#include "platform/graphics/pixels/image_operations.h"
#include "platform/graphics/pixels/packed_bitmap.h"
#include "platform/graphics/pixels/pen_strokes.h"
#include "platform/graphics/pixels/qt_paths.h"
#include "platform/graphics/pixels/raster_operations.h"
#include "platform/graphics/scaled_surface.h"

namespace fv {

namespace {

using Setting = MetafileWriter::Setting;

constexpr std::uint32_t Transparent = 1, Opaque = 2, OnBaseline = 24;
constexpr double ThinPen = 1.5;

Color onWhite(Color color) {
  const auto mixed = [&](int channel) {
    // Pens, brushes and text get opaque colors in the records, so the color is mixed with white:
    // channel 0 at alpha 128 becomes 255 * 127 / 255 = 127.
    return std::uint8_t((channel * color.alpha + 255 * (255 - color.alpha)) / 255);
  };
  return {mixed(color.red), mixed(color.green), mixed(color.blue)};
}

Path flattened(const Path& path) {
  Path result;
  for (const QPolygonF& polygon : toQt(path, FillRule::Winding).toSubpathPolygons()) {
    for (int i = 0; i < polygon.size(); ++i) {
      const PointF point{polygon[i].x(), polygon[i].y()};
      i == 0 ? result.moveTo(point) : result.lineTo(point);
    }
    if (polygon.isClosed()) result.close();
  }
  return result;
}

// Whether the pattern changes what the rule gives.
bool readsPattern(BlitRule rule) {
  const std::uint8_t table = truthTable(rule);
  // The upper half of the table holds the results with the pattern's bit set, the lower half those
  // without it. 0xCC has equal halves and ignores the pattern, 0xF0 does not.
  return table >> 4 != (table & 15);
}

bool hasClearPixels(const Image& picture, const Rect& part) {
  for (int y = part.top; y < part.bottom; ++y) {
    const std::uint32_t* row = picture.pixels(y);
    // Looks at the top byte of 32-bit pixels, so the caller has to test the depth first. One pixel
    // at 254 is enough.
    if (std::any_of(row + part.left, row + part.right, [](std::uint32_t pixel) { return pixel >> 24 != 255; }))
      return true;
  }
  return false;
}

bool hasOpenContour(const Path& path) {
  bool open = false;
  for (std::size_t i = 0; i < path.steps.size(); ++i) {
    // A contour ends at the last step or before the next Move, and is open unless that end is a
    // Close. One open contour among closed ones is enough.
    const bool last = i + 1 == path.steps.size() || path.steps[i + 1] == Path::Step::Move;
    open = open || (last && path.steps[i] != Path::Step::Close);
  }
  return open;
}

}  // namespace

MetafileRecorder::MetafileRecorder(MetafileKind kind, Size size, double dotsPerInch)
    : facts_{size, {0, 0, size.width, size.height}, dotsPerInch, dotsPerInch, true, false},
      writer_(MetafileWriter::create(kind, size, dotsPerInch)) {}

MetafileRecorder::~MetafileRecorder() = default;

Metafile MetafileRecorder::finish() {
  if (written_) writer_->restore();
  written_ = nullptr;
  return writer_->finish();
}

// What all steps leave, as one outline: many programs read clips, but few know how they add up.
QPainterPath MetafileRecorder::clipOutline() const {
  std::vector<const ClipStep*> steps;
  for (const ClipStep* step = state_.steps.get(); step; step = step->before.get()) steps.push_back(step);
  QPainterPath left;
  left.addRect(0, 0, facts_.size.width, facts_.size.height);
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    const QPainterPath area = toQt((*step)->outline, (*step)->rule);
    left = (*step)->mode == ClipMode::Exclude ? left.subtracted(area) : left.intersected(area);
  }
  return left;
}

// Each clip starts anew from the saved state without one.
void MetafileRecorder::followClip() {
  // Compares the steps by identity, so nothing is written while the same clip holds. A save is
  // open just while written_ is set, which keeps saves and restores in pairs. Call this before
  // choosing pens, brushes or fonts, as a restore can undo them.
  if (state_.steps == written_) return;
  if (written_) writer_->restore();
  written_ = state_.steps;
  if (!written_) return;
  writer_->save();
  if (written_->rectangle) return writer_->clipRect(clipBounds());
  // Where records know rectangles alone, shapes are cut one by one.
  if (writer_->takesCurves()) writer_->clipOutline(fromQt(clipOutline()));
}

bool MetafileRecorder::cutsShapes() const {
  return !writer_->takesCurves() && state_.steps && !state_.steps->rectangle;
}

Path MetafileRecorder::withinClip(const Path& outline, FillRule rule) const {
  return cutsShapes() ? fromQt(toQt(outline, rule).intersected(clipOutline())) : outline;
}

void MetafileRecorder::path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) {
  drawPixels(mapped(path, mapping()), pen, brush, rule);
  below_.add(callHere([=](Surface& surface) { surface.path(path, pen, brush, rule); }));
}

// Takes an outline already in page pixels and leaves below_ alone, so that text can send its
// letters here without their being remembered twice. Nothing is drawn when the pen rule is Keep.
// The fill is written before the line, so the line stays on top.
void MetafileRecorder::drawPixels(const Path& outline, const Pen& pen, const Brush& brush, FillRule rule) {
  if (outline.empty() || state_.rule == PenRule::Keep) return;
  followClip();
  const bool stroke = pen.style != PenStyle::None, fill = brush.style != BrushStyle::None;
  // Wide lines are round in the records; others are written as the area that they cover.
  const bool round = pen.style == PenStyle::Solid && pen.end == PenEnd::Round && pen.join == PenJoin::Round;
  // Where shapes have to be cut, a stroke cannot stay a line: it is written as an area, which can
  // be intersected with the clip.
  const bool asLine = (round || penWidth(pen) < ThinPen) && !cutsShapes();
  const auto put = [&](const Path& pixels, bool strokes, bool fills, FillRule by) {
    writer_->set(Setting::FillRule, by == FillRule::Winding ? 2 : 1);
    writer_->outline(writer_->takesCurves() ? pixels : flattened(pixels), strokes, fills);
  };
  const auto use = [&](Pen line, Brush area) {
    line.color = onWhite(line.color);
    writer_->usePen(line);
    // What is left are hatches, whose gaps take the back color or show the page. The background's
    // alpha has to be asked for before onWhite mixes it away below.
    if (area.style != BrushStyle::Solid && area.style != BrushStyle::Pattern && area.style != BrushStyle::None) {
      writer_->set(Setting::BackMode, area.background.alpha == 0 ? Transparent : Opaque);
      writer_->set(Setting::BackColor, onWhite(area.background).value());
    }
    area.color = onWhite(area.color);
    area.background = onWhite(area.background);
    writer_->useBrush(area);
  };
  writer_->set(Setting::PenRule, std::uint32_t(state_.rule));

  // A filled shape gets its line at once where that closes it as drawn.
  const bool together = stroke && fill && asLine && !hasOpenContour(outline);
  if (fill) {
    use(together ? pen : Pen::none(), brush);
    put(withinClip(outline, rule), together, true, rule);
  }
  if (!stroke || together) return;
  if (asLine) {
    use(pen, Brush::none());
    put(outline, true, false, rule);
  } else {
    use(Pen::none(), Brush::solid(pen.color));
    put(withinClip(penArea(outline, pen, facts_.dotsPerInchX), FillRule::Winding), false, true, FillRule::Winding);
  }
}

DrawnSoFar::Call MetafileRecorder::callHere(std::function<void(Surface&)> draw) const {
  // Mapping, pen rule, grid and clip are kept as they are now, since later calls can change them
  // before this one is replayed.
  return {std::move(draw), state_.mapping, state_.rule, gridInForce(), state_.steps};
}

void MetafileRecorder::image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) {
  drawImage(target, picture, source, style);
  below_.add(callHere([=](Surface& surface) { surface.image(target, picture, source, style); }));
}

void MetafileRecorder::drawImage(const RectF& target, const Image& picture, const Rect& source,
                                 const BlitStyle& style) {
  const Rect part = source.intersected({0, 0, picture.width(), picture.height()});
  if (part.empty()) return;
  const Matrix& matrix = mapping();
  const bool level = matrix.b == 0 && matrix.c == 0;
  const bool mixed = picture.bits() == 32 && style.rule == BlitRule::SourceCopy && hasClearPixels(picture, part);
  // A source that reaches outside the picture goes this way too: written directly, the part inside
  // would be stretched over the whole target.
  if (!level || cutsShapes() || mixed || part != source) {
    return drawThroughPicture(target, [&](Surface& surface) { surface.image(target, picture, source, style); });
  }
  followClip();
  Image shown(part.width(), part.height(), picture.bits());
  const bool colored = picture.bits() == 1 && (style.foreground != Black || style.background != White);
  if (colored) shown = Image(part.width(), part.height(), 32);
  for (int y = 0; y < part.height(); ++y) {
    for (int x = 0; x < part.width(); ++x) {
      const int u = part.left + x, v = part.top + y;
      if (picture.bits() == 32) {
        shown.pixels(y)[x] = picture.pixels(v)[u];
      } else if (colored) {
        shown.setColor(x, y, picture.bit(u, v) ? style.background : style.foreground);
      } else {
        shown.setBit(x, y, picture.bit(u, v));
      }
    }
  }
  const PointF p = matrix.map({target.left, target.top}), q = matrix.map({target.right, target.bottom});
  // A mirrored mapping swaps the corners: scaled by -1, a target from 10 to 30 maps to -10 and
  // -30, so the pixels are flipped and the box is written as -30 to -10.
  if (q.x < p.x || q.y < p.y) shown = flipped(shown, q.x < p.x, q.y < p.y);
  if (readsPattern(style.rule)) writer_->useBrush(style.pattern);
  putImage({std::min(p.x, q.x), std::min(p.y, q.y), std::max(p.x, q.x), std::max(p.y, q.y)}, shown, style.rule);
}

// Pixels that are left out are kept by a mask, then the picture is added to the black that the mask made.
void MetafileRecorder::putImage(const RectF& pixels, const Image& picture, BlitRule rule) {
  const Size size = picture.size();
  if (picture.bits() == 1) {
    return writer_->bitmap(pixels, packBitmap(indexed(picture, {Black, White}, false), 1), size, rule);
  }
  Image mask(size.width, size.height, 1), kept(size.width, size.height, 32);
  bool whole = true;
  for (int y = 0; y < size.height; ++y) {
    for (int x = 0; x < size.width; ++x) {
      const Color color = picture.color(x, y);
      // Alpha is cut at 128, as a mask knows just kept or covered: 127 leaves the page as it is,
      // 128 covers it fully.
      const bool shown = color.alpha >= 128;
      kept.setColor(x, y, shown ? color.withAlpha(255) : Black);
      mask.setBit(x, y, !shown);
      whole = whole && shown;
    }
  }
  // On a page value of 0x3C, a left-out pixel gives 0x3C AND 0xFF, then OR 0, so 0x3C stays; a
  // shown one is first ANDed to 0 and then takes the picture's value. Other rules get no mask.
  if (!whole && rule == BlitRule::SourceCopy) {
    writer_->bitmap(pixels, packBitmap(indexed(mask, {Black, White}, false), 1), size, BlitRule::SourceAnd);
    rule = BlitRule::SourcePaint;
  }
  writer_->bitmap(pixels, packBitmap(kept, false), size, rule);
}

// What the records cannot say is drawn into a picture first, clip and all.
void MetafileRecorder::drawThroughPicture(const RectF& target, const std::function<void(Surface&)>& draw) {
  Path corners;
  corners.addRect(target);
  RectF box{1e9, 1e9, -1e9, -1e9};
  for (const PointF p : mapped(corners, mapping()).points) {
    box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
  }
  // Rounds outwards so that partly touched pixels are included, and stops at the clip's bounds. An
  // empty result returns here, before the divisions by width and height.
  const Rect pixels =
      Rect{int(std::floor(box.left)), int(std::floor(box.top)), int(std::ceil(box.right)), int(std::ceil(box.bottom))}
          .intersected(clipBounds());
  if (pixels.empty()) return;
  constexpr double FineDots = 300, MostPixels = 16e6;
  // Never enlarges. At 600 dots per inch the scale is 300 / 600 = 0.5; an area of 8000 by 8000
  // pixels gives sqrt(16e6 / 64e6) = 0.5 as well.
  const double scale =
      std::min({1.0, FineDots / facts_.dotsPerInchX, std::sqrt(MostPixels / pixels.width() / pixels.height())});
  const Rect part = scaled(pixels, scale);
  const DrawnSoFar::Call call = callHere(draw);
  Image picture = DrawnSoFar::alone(call, {part, scale, facts_.dotsPerInchX});
  if (picture.isNull()) return;
  // A mask cannot keep half-clear pixels, so the call is drawn again over what below_ holds. This
  // call must not be among those yet, or it would be mixed with itself.
  if (hasShades(picture)) picture = below_.mixed(call, {part, scale, facts_.dotsPerInchX});
  followClip();
  putImage({part.left / scale, part.top / scale, part.right / scale, part.bottom / scale}, picture,
           BlitRule::SourceCopy);
}

void MetafileRecorder::maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) {
  Image shown(picture.width(), picture.height(), 32);
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      // Set bits let the picture through. The mask is read at each of the picture's pixels, so it
      // has to be at least as large.
      if (mask.bit(x, y)) shown.setColor(x, y, picture.color(x, y));
    }
  }
  image(target, shown, source, {});
}

void MetafileRecorder::patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) {
  below_.add(callHere([=](Surface& surface) { surface.patternBlit(target, pattern, rule); }));
  const Matrix& matrix = mapping();
  if (matrix.b != 0 || matrix.c != 0) {
    Path outline;
    outline.addRect(target);
    return path(outline, Pen::none(), pattern, FillRule::Alternate);
  }
  followClip();
  writer_->useBrush(pattern);
  const PointF p = matrix.map({target.left, target.top}), q = matrix.map({target.right, target.bottom});
  writer_->patternBlit({std::min(p.x, q.x), std::min(p.y, q.y), std::max(p.x, q.x), std::max(p.y, q.y)}, rule);
}

void MetafileRecorder::text(PointF baseline, std::u32string_view characters, std::span<const double> advances,
                            const Font& font, Color color) {
  // The characters and advances are views of the caller's memory, so the replay gets copies of its
  // own.
  below_.add(
      callHere([=, characters = std::u32string(characters), advances = std::vector(advances.begin(), advances.end())](
                   Surface& surface) { surface.text(baseline, characters, advances, font, color); }));
  // Records know turned letters, but none that lean or are mirrored.
  const Matrix letters = Matrix::rotation(font.angle).then(mapping());
  const PointF across{letters.a, letters.b}, down{letters.c, letters.d};
  // stretch is how much a letter grows along the line, upright how much across it: a mapping of 2
  // by 3 gives 2 and 6 / 2 = 3. A negative upright means mirrored letters.
  const double stretch = std::hypot(across.x, across.y), upright = letters.determinant() / std::max(stretch, 1e-9);
  const bool straight = std::abs(across.x * down.x + across.y * down.y) < 1e-6 * stretch * std::abs(upright);
  const FontFace& face = fontCatalog().match(font.family, font.weight, font.italic);
  const bool symbol = face.characterSet() == CharacterSet::Symbol;
  if (!straight || upright <= 0 || font.slant != 0 || cutsShapes() || state_.rule != PenRule::Copy ||
      !writer_->takesText(characters, symbol)) {
    // Here letters are drawn as filled outlines. Their style already carries the mapping, so each
    // is just moved to its mapped place; along counts in units before the mapping and needs one
    // advance per character.
    const LetterStyle style = letterStyle(font, mapping());
    double along = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
      const PointF step = letterStep(font, along), at = mapping().map({baseline.x + step.x, baseline.y + step.y});
      drawPixels(mapped(letterShape(style, font.size, characters[i]), Matrix::translation(at.x, at.y)), Pen::none(),
                 Brush::solid(color), FillRule::Winding);
      along += advances[i];
    }
    return;
  }
  followClip();
  Font stored = font;
  stored.size = font.size * upright;
  // y grows downwards, so its sign is turned: across = (0, -1), a line running up, gives 90
  // degrees.
  stored.angle = std::atan2(-across.y, across.x) * 180 / std::numbers::pi;
  const double wide = font.widthScale * stretch / upright;
  const FontMetrics& metrics = face.metrics();
  // Zero asks for the font's own width. At half width, size 20 and an average of half the em, the
  // result is 0.5 * 20 * 0.5 = 5.
  const double averageWidth =
      std::abs(wide - 1) < 1e-3 ? 0 : wide * stored.size * metrics.averageWidth / metrics.emHeight;
  writer_->useFont(stored, averageWidth, symbol);
  writer_->set(Setting::TextAlign, OnBaseline);
  writer_->set(Setting::BackMode, Transparent);
  writer_->set(Setting::TextColor, onWhite(color).value());
  std::vector<double> steps;
  for (const double advance : advances) steps.push_back(advance * stretch);
  writer_->text(mapping().map(baseline), characters, steps);
}

void MetafileRecorder::label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) {
  drawThroughPicture(rect, [&](Surface& surface) { surface.label(rect, text, color, style); });
}

Size MetafileRecorder::labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const {
  // The one-pixel picture is there just to get a surface that can measure; nothing is drawn on it.
  Image none(1, 1, 32);
  return makeImageSurface(none, {facts_.dotsPerInchX, {}})->labelSize(text, style, maxWidth);
}

}  // namespace fv
