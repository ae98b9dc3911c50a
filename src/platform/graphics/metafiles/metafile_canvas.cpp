/*
 * Draws shapes, text and pictures given in logical units onto a surface, under the state in now.
 * toSurface joins the world, page and device mappings, and pens are sized in the surface's pixels.
 * Mapped shapes go to add, which either collects them in outline_ or hands them to paint. Drawing
 * and clipping reach the surface through drawn, which first paints a mask that was held back to be
 * joined with its picture. save and restore keep three things in step: the stack of states, the
 * surface's own levels and the list of clips that moveClip replays.
 */
#include "platform/graphics/metafiles/metafile_canvas.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "platform/graphics/fonts/font_catalog.h"
#include "platform/graphics/fonts/letter_shapes.h"
#include "platform/graphics/metafiles/metafile_text.h"
#include "platform/graphics/pixels/pen_strokes.h"

namespace fv {

namespace {

constexpr std::size_t DeepestLevel = 4096;
// A clip past this count still narrows the surface but is not kept in the list.
constexpr std::size_t MostClips = 10'000;
// At 96 dots per inch this is 192,000 pixels; longer lines are drawn solid.
constexpr double LongestDashed = 2000;  // inches

RectF bounds(const Path& path) {
  // Starts inside out, so that the first point sets all four sides. Without points it stays so,
  // and fillTiles then finds nothing to fill.
  RectF box{1e300, 1e300, -1e300, -1e300};
  for (const PointF p : path.points) {
    box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
  }
  return box;
}

// That of the control points, which is enough to tell what is endless.
double lengthOf(const Path& path) {
  double length = 0;
  for (std::size_t i = 1; i < path.points.size(); ++i) {
    length += std::hypot(path.points[i].x - path.points[i - 1].x, path.points[i].y - path.points[i - 1].y);
  }
  return length;
}

Color inverted(Color color) {
  return {std::uint8_t(~color.red), std::uint8_t(~color.green), std::uint8_t(~color.blue), color.alpha};
}

// The pen rule that does what a truth table of pen and pixel asks for, with the color to draw in.
struct Meeting {
  PenRule rule;
  bool inverts = false;
  bool black = false;
  // Black goes before inverting, for tables whose result doesn't depend on the pen.
  Color color(Color pen) const { return black ? Black : inverts ? inverted(pen) : pen; }
};

// The rule less 1 holds four bits: the results for pen and pixel both set, pen alone, pixel alone
// and neither, from the highest down. Rule 7 is 0110, an exclusive or, and since NotXor of the
// inverted pen gives the same, it is drawn that way. The tables for which there is no such pair
// give nullopt, and paint then takes the way through a blit.
std::optional<Meeting> meetingOf(int rule) {
  switch (rule) {
    case 1:
      return Meeting{PenRule::Copy, false, true};
    case 4:
      return Meeting{PenRule::NotCopy};
    case 6:
      // NotXor with black turns the pixel over, whatever the pen's own color.
      return Meeting{PenRule::NotXor, false, true};
    case 7:
      return Meeting{PenRule::NotXor, true};
    case 10:
      return Meeting{PenRule::NotXor};
    case 11:
      return Meeting{PenRule::Keep};
    case 12:
      return Meeting{PenRule::Merge, true};
    case 13:
      return Meeting{PenRule::Copy};
    case 15:
      return Meeting{PenRule::Merge};
    case 16:
      return Meeting{PenRule::White};
  }
  return std::nullopt;
}

// The same table for a blit, whose picture plays no part.
BlitRule blitRuleOf(int rule) {
  // A rule out of range counts as the nearest one within it.
  const std::uint32_t table = std::uint32_t(std::clamp(rule, 1, 16) - 1);
  // A blit's table has eight bits, as the picture is a third input, so each pair of bits is
  // written twice, once for either value of the picture. Rule 13 has the table 1100: 3 * 0x50
  // gives 0xF0, the pattern alone. Rule 6, 0101, gives 0x55, the pixel inverted.
  return BlitRule(((table >> 2) * 0x50 + (table & 3) * 0x05) << 16);
}

Color mean(const Image& picture) {
  // Sums of 64 bits have room for 255 from each pixel of a picture of any size that int can state.
  std::uint64_t red = 0, green = 0, blue = 0;
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      const Color color = picture.color(x, y);
      red += color.red, green += color.green, blue += color.blue;
    }
  }
  const std::uint64_t count = std::uint64_t(picture.width()) * std::uint64_t(picture.height());
  return {std::uint8_t(red / count), std::uint8_t(green / count), std::uint8_t(blue / count)};
}

}  // namespace

// The surface's mapping is noted before anything changes it, and the level saved here is the one
// that the destructor and resetClip go back to.
MetafileCanvas::MetafileCanvas(Surface& surface, const Matrix& deviceToSurface, PointF pixelsPerMillimeter)
    : surface_(surface),
      deviceToSurface_(deviceToSurface),
      pixelsPerMillimeter_(pixelsPerMillimeter),
      before_(surface.mapping()),
      base_(surface.save()) {
  // Between calls the rule stays Copy. paint sets another for a single path and then puts Copy
  // back, so that text and backgrounds need not set it.
  surface.setRule(PenRule::Copy);
}

// Going through drawn paints a mask still held before the surface's state is taken back.
MetafileCanvas::~MetafileCanvas() { drawn().restore(base_); }

// Device pixels for a logical unit on each axis, negative where the axis is flipped. A window
// extent of 0 counts as a scale of 1. Isotropic takes the smaller size for both but keeps the
// signs: 2 and -3 become 2 and -2.
PointF MetafileCanvas::pageScale() const {
  const double x = now.windowExtent.x == 0 ? 1 : now.viewportExtent.x / now.windowExtent.x;
  const double y = now.windowExtent.y == 0 ? 1 : now.viewportExtent.y / now.windowExtent.y;
  if (now.mapMode != Isotropic) return {x, y};
  const double both = std::min(std::abs(x), std::abs(y));
  return {std::copysign(both, x), std::copysign(both, y)};
}

Matrix MetafileCanvas::toSurface() const {
  const PointF scale = pageScale();
  // Puts the window's origin on the viewport's. With a scale of 0.5, window origin 100 and
  // viewport origin 10, x = 120 goes to 120 * 0.5 + 10 - 50 = 20.
  const Matrix page{scale.x,
                    0,
                    0,
                    scale.y,
                    now.viewportOrigin.x - now.windowOrigin.x * scale.x,
                    now.viewportOrigin.y - now.windowOrigin.y * scale.y};
  return now.world.then(page).then(deviceToSurface_);
}

// Undoes the page scale alone, not the world matrix; signs stay, and a scale of 0 gives 0.
PointF MetafileCanvas::lengthOfPixels(PointF device) const {
  const PointF scale = pageScale();
  return {scale.x == 0 ? 0 : device.x / scale.x, scale.y == 0 ? 0 : device.y / scale.y};
}

void MetafileCanvas::setMapMode(int mode) {
  now.mapMode = mode;
  // These two modes work with extents set by the metafile, so the present ones stay.
  if (mode == Isotropic || mode == Anisotropic) return;
  // Indexed by the mode, hence the two unused places in front. The last three count in parts of an
  // inch, so 1440 to the inch are divided by 25.4.
  constexpr double UnitsPerMillimeter[] = {0, 0, 10, 100, 100 / 25.4, 1000 / 25.4, 1440 / 25.4};
  // Text and unknown modes stop here with one unit to a pixel. The origins are left as they are.
  now.windowExtent = now.viewportExtent = {1, 1};
  if (mode < LowMetric || mode > Twips) return;
  // These count upwards.
  now.windowExtent = {UnitsPerMillimeter[mode], -UnitsPerMillimeter[mode]};
  // With the units of a millimetre as window and its pixels as viewport, pageScale yields pixels
  // per unit: 4 pixels per millimetre in LowMetric make 4 / 10 = 0.4.
  now.viewportExtent = pixelsPerMillimeter_;
}

bool MetafileCanvas::save() {
  if (levels_.size() == DeepestLevel) return false;
  levels_.push_back(now);
  // The copy just pushed keeps the older surface level; the new one belongs to the state that goes
  // on from here.
  now.level = drawn().save();
  return true;
}

bool MetafileCanvas::restore(int level) {
  // With three states saved, -1 and 3 both mean index 2, the last one. A level outside the stack
  // changes nothing.
  const int target = level < 0 ? int(levels_.size()) + level : level - 1;
  if (target < 0 || target >= int(levels_.size())) return false;
  // The surface level that a save opened is kept in the state that followed it, which is the next
  // one on the stack, or now for the last. After two saves, restore(1) has target 0 and reads the
  // level from levels_[1].
  const int surfaceLevel = target + 1 < int(levels_.size()) ? levels_[std::size_t(target) + 1].level : now.level;
  // Comes before now is replaced, while the surface still has the clip under which a held mask
  // came.
  drawn().restore(surfaceLevel);
  now = levels_[std::size_t(target)];
  levels_.resize(std::size_t(target));
  // Clips added since that save go. The list is otherwise only appended to, so the ones that the
  // saved state counts are still in place.
  clips_.resize(now.firstClip + now.clips);
  return true;
}

// From the mean scale of the surface's mapping: a scale of 2 makes a pixel 0.5 long. A mapping
// that flattens everything gives 1, so that callers can divide by it.
double MetafileCanvas::pixel() const {
  const double size = std::sqrt(std::abs(before_.determinant()));
  return size > 0 ? 1 / size : 1;
}

Pen MetafileCanvas::surfacePen() const {
  Pen pen;
  pen.style = now.pen.style;
  pen.color = now.pen.color;
  // In pixels, not surface coordinates. A width of 3 at a scale of 0.5 with pixels of 0.25 makes
  // 6. The root of the determinant gives one width even where the axes are scaled differently.
  pen.width = now.pen.width * std::sqrt(std::abs(toSurface().determinant())) / pixel();
  // Whole pixels with a trace of rounding are meant whole.
  if (std::abs(pen.width - std::round(pen.width)) < 1e-3) pen.width = std::round(pen.width);
  if (pen.width < 1.5) return pen;  // one pixel has no ends and corners of its own
  pen.end = now.pen.end;
  pen.join = now.pen.join;
  return pen;
}

Brush MetafileCanvas::surfaceBrush() const {
  Brush brush = now.brush.brush;
  const bool hatched = brush.style != BrushStyle::None && brush.style != BrushStyle::Solid;
  // The gaps of a hatch show the background color, or nothing if the state isn't opaque. A pattern
  // keeps the background it has.
  if (hatched && brush.style != BrushStyle::Pattern) brush.background = now.backColor.withAlpha(now.opaque ? 255 : 0);
  return brush;
}

void MetafileCanvas::draw(const Path& shape, bool stroke, bool fill) { add(mapped(shape, toSurface()), stroke, fill); }

void MetafileCanvas::drawOn(const Path& line) {
  if (line.empty()) return;
  // The point is kept in logical units, so it is taken before the mapping.
  now.point = line.points.back();
  addOn(mapped(line, toSurface()));
}

// Lengthens the open figure being gathered if it ends exactly where this line begins; otherwise
// the line goes to add as a figure of its own. The outline must have a point and begin with a
// move.
void MetafileCanvas::addOn(const Path& outline) {
  const bool joins = gathering_ && !outline_.empty() && outline_.steps.back() != Path::Step::Close &&
                     outline_.points.back() == outline.points.front();
  if (!joins) return add(outline, true, false);
  // The leading move and its point are left out, as they would start a new figure. A figure at
  // (5,5) with a line from there to (9,5) gains one step and one point.
  outline_.steps.insert(outline_.steps.end(), outline.steps.begin() + 1, outline.steps.end());
  outline_.points.insert(outline_.points.end(), outline.points.begin() + 1, outline.points.end());
}

// While gathering, stroke and fill are ignored: drawOutline decides on them for the whole outline.
void MetafileCanvas::add(const Path& outline, bool stroke, bool fill) {
  if (gathering_) {
    outline_.add(outline);
  } else {
    paint(outline, stroke ? surfacePen() : Pen::none(), fill);
  }
}

void MetafileCanvas::paint(const Path& outline, Pen pen, bool fill) {
  if (outline.empty()) return;
  // The dashes of a line far longer than any drawing has would take for ever.
  if (pen.style > PenStyle::Solid && !(lengthOf(outline) / pixel() < LongestDashed * surface_.facts().dotsPerInchX)) {
    // The negated test also leads here when the length is not a number.
    pen.style = PenStyle::Solid;
  }
  const std::optional<Meeting> meeting = meetingOf(now.rule);
  if (!meeting) {
    // The surface knows such rules for blits alone, so the shape becomes their clip.
    const auto blitWithin = [&](const Path& area, FillRule rule, const Brush& brush) {
      // The level ends the clip with this one area, so that later drawing isn't cut by it.
      const int level = drawn().save();
      drawn().clipPath(area, rule);
      drawn().patternBlit(bounds(area), brush, blitRuleOf(now.rule));
      drawn().restore(level);
    };
    // The fill comes before the line, which lies over its edge.
    if (fill && now.brush.brush.style != BrushStyle::None) blitWithin(outline, now.fillRule, surfaceBrush());
    if (pen.style == PenStyle::None) return;
    // penArea is given pixels, the unit of the pen's width, so the outline goes through the
    // surface's mapping and the area comes back through its inverse.
    const Path line = penArea(mapped(outline, before_), pen, surface_.facts().dotsPerInchX);
    blitWithin(mapped(line, before_.inverted()), FillRule::Winding, Brush::solid(pen.color));
    return;
  }
  Pen line = pen;
  line.color = meeting->color(pen.color);
  Brush brush = fill ? surfaceBrush() : Brush::none();
  // The brush meets the pixels by the same rule, so its color needs the same change as the pen's.
  brush.color = meeting->color(brush.color);
  if (fill && now.brush.tile) {
    // Tiles are laid while the rule is still Copy. The path below then has no brush and adds just
    // the line on top.
    fillTiles(outline, *now.brush.tile);
    brush = Brush::none();
  }
  drawn().setRule(meeting->rule);
  drawn().path(outline, line, brush, now.fillRule);
  drawn().setRule(PenRule::Copy);
}

void MetafileCanvas::fillTiles(const Path& outline, const Image& tile) {
  // A tile's pixel is as large as one of the metafile's device, whatever the logical units are.
  const double scale = std::sqrt(std::abs(deviceToSurface_.determinant()));
  const double width = tile.width() * scale, height = tile.height() * scale;
  const RectF box = bounds(outline);
  const Rect seen = surface_.clipBox();
  // Cut to what the clip lets through, so that a huge shape costs no more tiles than can be seen.
  const double left = std::max(box.left, double(seen.left)), right = std::min(box.right, double(seen.right));
  const double top = std::max(box.top, double(seen.top)), bottom = std::min(box.bottom, double(seen.bottom));
  if (!(left < right && top < bottom)) return;
  constexpr double MostTiles = 100'000;
  // Tiles of 8 pixels over 4000 by 4000 would be 500 * 500 = 250,000, so the area gets their mean
  // color instead. A tile without size also fails this test, as the quotient isn't below the
  // limit.
  if (!((right - left) / width * ((bottom - top) / height) < MostTiles)) {
    return drawn().path(outline, Pen::none(), Brush::solid(mean(tile)), now.fillRule);
  }
  const int level = drawn().save();
  drawn().clipPath(outline, now.fillRule);
  // Rows begin at multiples of the tile's height, not at the shape, so that tiles of neighbouring
  // shapes fit together: a top of 37 with a height of 8 begins at 32.
  for (double y = std::floor(top / height) * height; y < bottom; y += height) {
    for (double x = std::floor(left / width) * width; x < right; x += width) {
      drawn().image({x, y, x + width, y + height}, tile, {0, 0, tile.width(), tile.height()});
    }
  }
  drawn().restore(level);
}

// Where the line around a box runs, in the surface's coordinates.
RectF MetafileCanvas::frame(const RectF& rect) const {
  const Matrix matrix = toSurface();
  const PointF p = matrix.map({rect.left, rect.top}), q = matrix.map({rect.right, rect.bottom});
  // The mapping may flip an axis, so the corners are put in order again. Callers make sure that it
  // keeps rectangles upright.
  RectF box{std::min(p.x, q.x), std::min(p.y, q.y), std::max(p.x, q.x), std::max(p.y, q.y)};
  const Pen pen = surfacePen();
  if (pen.style == PenStyle::None) return box;
  if (!boxesTakeEdges) box.right -= pixel(), box.bottom -= pixel();
  if (now.pen.insideFrame && pen.width > 1) {
    // Half the line's width on each side: a pen 4 pixels wide moves in by 2, and its outer edge
    // then lies on the box.
    const double inset = pen.width / 2 * pixel();
    box = {box.left + inset, box.top + inset, box.right - inset, box.bottom - inset};
  }
  return box;
}

void MetafileCanvas::drawRect(const RectF& rect, double radiusX, double radiusY) {
  const Matrix matrix = toSurface();
  Path shape;
  // A turned rectangle is built in logical units and mapped as a whole by draw. An upright one is
  // built in surface coordinates, where frame can place its edges by the pixel, and goes straight
  // to add.
  if (!matrix.keepsRectangles()) {
    shape.addRoundRect(rect, std::abs(radiusX), std::abs(radiusY));
    return draw(shape, true, true);
  }
  // Radii are lengths, so the translation is left out. Under a quarter turn a and d are 0, and the
  // two radii change places.
  const PointF radius = {matrix.a * radiusX + matrix.c * radiusY, matrix.b * radiusX + matrix.d * radiusY};
  shape.addRoundRect(frame(rect), std::abs(radius.x), std::abs(radius.y));
  add(shape, true, true);
}

void MetafileCanvas::drawEllipse(const RectF& rect) {
  Path shape;
  const bool level = toSurface().keepsRectangles();
  shape.addEllipse(level ? frame(rect) : rect);
  level ? add(shape, true, true) : draw(shape, true, true);
}

void MetafileCanvas::drawArc(const RectF& ellipse, PointF from, PointF to, ArcKind kind) {
  const Matrix matrix = toSurface();
  // A quarter turn keeps rectangles too, but not angles, so b must be 0 as well.
  const bool level = matrix.keepsRectangles() && matrix.b == 0;
  const RectF box = level ? frame(ellipse) : ellipse;
  const PointF centre{(box.left + box.right) / 2, (box.top + box.bottom) / 2};
  const auto angle = [&](PointF p) {
    if (level) p = matrix.map(p);
    // Each offset times the other side's length turns the ellipse into a circle. In a box of 200
    // by 100, a point 100 right of and 50 above the centre gives 10,000 both ways, which is 45
    // degrees. Its distance from the centre doesn't matter.
    const double x = (p.x - centre.x) * box.height(), y = (p.y - centre.y) * box.width();
    return std::atan2(-y, x) * 180 / std::numbers::pi;
  };
  const double start = angle(from);
  double sweep = angle(to) - start;
  // The sweep gets the sign of the direction. From 90 to 0 degrees is -90 clockwise but 270 the
  // other way, and equal ends make a full turn.
  if (now.clockwiseArcs) {
    while (sweep >= 0) sweep -= 360;
  } else {
    while (sweep <= 0) sweep += 360;
  }
  Path shape;
  if (kind == ArcKind::FromPoint) shape.moveTo(level ? matrix.map(now.point) : now.point);
  if (kind == ArcKind::Pie) shape.moveTo(centre);
  shape.addArc(box, start, sweep);
  if (kind == ArcKind::FromPoint) {
    // The point goes back to logical units, where a later change of mapping can still apply to it.
    now.point = level ? matrix.inverted().map(shape.points.back()) : shape.points.back();
    return addOn(level ? shape : mapped(shape, matrix));
  }
  const bool closed = kind == ArcKind::Chord || kind == ArcKind::Pie;
  // The same flag closes and fills, so open arcs are stroked alone.
  if (closed) shape.close();
  level ? add(shape, true, closed) : draw(shape, true, closed);
}

void MetafileCanvas::drawText(const LogicalText& text) {
  const Matrix matrix = toSurface();
  const std::optional<PlacedText> placed = placeText(text, now, matrix, pixel());
  if (!placed) return;
  // Center includes the bit of Right, so its bits must be compared together. Centred text leaves
  // the point where it was.
  if (now.align & MovesPoint && (now.align & Center) != Center) now.point = matrix.inverted().map(placed->next);

  const int level = drawn().save();
  Path box;
  box.addRect(text.box);
  box = mapped(box, matrix);
  if (text.fillsBox) drawn().path(box, Pen::none(), Brush::solid(now.backColor));
  if (text.clipsToBox) drawn().clipPath(box, FillRule::Alternate);
  if (gathering_) {
    addLetters(*placed);
  } else if (!placed->characters.empty()) {
    // Opaque text gets a band behind it, unless the whole box was filled already.
    if (now.opaque && !text.fillsBox)
      drawn().path(placed->band(-placed->ascent, placed->descent), Pen::none(), Brush::solid(now.backColor));
    drawn().text(placed->start, placed->characters, placed->advances, placed->font, now.textColor);
    drawRules(*placed);
  }
  drawn().restore(level);
}

void MetafileCanvas::addLetters(const PlacedText& text) {
  const LetterStyle style = letterStyle(text.font, {});
  PointF pen = text.start;
  for (std::size_t i = 0; i < text.characters.size(); ++i) {
    // Each letter is shaped about the origin and moved to the pen, which then goes on by the
    // letter's advance along the line of text.
    outline_.add(mapped(letterShape(style, text.font.size, text.characters[i]), Matrix::translation(pen.x, pen.y)));
    pen = {pen.x + text.along.x * text.advances[i], pen.y + text.along.y * text.advances[i]};
  }
}

// Below the letters and through them.
void MetafileCanvas::drawRules(const PlacedText& text) {
  const FontMetrics& metrics = fontCatalog().match(now.font.family, now.font.weight, now.font.italic).metrics();
  // Font metrics count in parts of the em and are scaled to the text's size. A rule is at least
  // one pixel thick, so that it doesn't vanish in small text.
  const double unit = text.font.size / metrics.emHeight, thick = std::max(pixel(), metrics.underlineThickness * unit);
  const auto rule = [&](double middle) {
    drawn().path(text.band(middle - thick / 2, middle + thick / 2), Pen::none(), Brush::solid(now.textColor));
  };
  // Positions in a font count upwards and those of a band downwards, hence the sign: -200 of 2048
  // at a size of 20.48 lies 2 below the baseline.
  if (now.font.underline) rule(-metrics.underlinePosition * unit);
  if (now.font.strikeOut) rule(-text.font.size / 4);
}

// A target that stays level is mapped here, so that whole pixels stay whole; else the surface turns it.
template <class Blit>
void MetafileCanvas::onTarget(const RectF& target, const Blit& blit) {
  const Matrix matrix = toSurface();
  if (matrix.b == 0 && matrix.c == 0) {
    // A flipped axis leaves these corners in reverse order, so callers that need an upright box
    // sort them.
    const PointF p = matrix.map({target.left, target.top}), q = matrix.map({target.right, target.bottom});
    return blit(RectF{p.x, p.y, q.x, q.y});
  }
  // drawn paints a held mask before this mapping is set, so the mask doesn't get it. before_ is
  // joined on because the new mapping replaces the surface's own.
  drawn().setMapping(matrix.then(before_));
  blit(target);
  drawn().setMapping(before_);
}

// Where the part of the source that the picture has belongs; none when it has no part of it.
static std::optional<RectF> targetOf(const RectF& target, const Rect& source, const Rect& part) {
  if (part.empty()) return std::nullopt;
  // Cuts the target in proportion. With a source 100 wide, a picture of 80 and a target from 0 to
  // 200, the right side moves to 200 - 20 * 2 = 160.
  const double x = target.width() / source.width(), y = target.height() / source.height();
  return RectF{target.left + (part.left - source.left) * x, target.top + (part.top - source.top) * y,
               target.right - (source.right - part.right) * x, target.bottom - (source.bottom - part.bottom) * y};
}

// Programs cut a hole with a mask, then add the picture to the black that it left. Paper can't be read back, so both
// are drawn as one.
Surface& MetafileCanvas::drawn() {
  // held_ is emptied first, since putImage calls drawn again and would otherwise never end.
  if (const std::optional<HeldMask> held = std::exchange(held_, std::nullopt)) {
    // The mask is painted with the mapping and brush it came with, then the later state returns.
    const State later = std::exchange(now, held->state);
    putImage(held->target, held->mask, held->source, BlitRule::SourceAnd);
    now = later;
  }
  return surface_;
}

// Where a picture shows: where its mask is black. Elsewhere it must be black itself, to change nothing.
static std::optional<Image> partShown(const Image& mask, const Image& picture) {
  if (mask.size() != picture.size()) return std::nullopt;
  Image shown(mask.width(), mask.height(), 1);
  for (int y = 0; y < mask.height(); ++y) {
    for (int x = 0; x < mask.width(); ++x) {
      const Color color = mask.color(x, y);
      // Black in the mask clears the pixel, so adding the picture leaves the picture itself. White
      // keeps the pixel, and a black picture adds nothing to it. With any other pair the two can't
      // be joined, and both are drawn one after the other.
      if (color != Black && (color != White || picture.color(x, y) != Black)) return std::nullopt;
      shown.setBit(x, y, color == Black);
    }
  }
  return shown;
}

void MetafileCanvas::drawImage(const RectF& target, const Image& picture, const Rect& source, std::uint32_t rule) {
  const BlitRule blit = BlitRule(rule);
  const bool adds = blit == BlitRule::SourcePaint || blit == BlitRule::SourceInvert;
  // Both must fall on the same pixels: equal target, source part and mapping.
  if (adds && held_ && held_->target == target && held_->source == source && held_->place == toSurface()) {
    if (const std::optional<Image> shown = partShown(held_->mask, picture)) {
      // The mask is dropped undrawn, before drawMasked calls drawn, which would paint it.
      held_.reset();
      return drawMasked(target, picture, *shown, source);
    }
  }
  if (blit != BlitRule::SourceAnd) return putImage(target, picture, source, blit);
  // An older mask is painted before the new one takes its place.
  drawn();
  held_ = {target, picture, source, toSurface(), now};
}

void MetafileCanvas::putImage(const RectF& target, const Image& picture, const Rect& source, BlitRule rule) {
  const Rect part = source.intersected({0, 0, picture.width(), picture.height()});
  const std::optional<RectF> shown = targetOf(target, source, part);
  if (!shown) return;
  BlitStyle style;
  style.rule = rule;
  style.pattern = surfaceBrush();
  // Masks and the pictures that go with them must meet at the same pixels.
  style.smooth = style.rule == BlitRule::SourceCopy;
  onTarget(*shown, [&](const RectF& place) { drawn().image(place, picture, part, style); });
}

void MetafileCanvas::drawMasked(const RectF& target, const Image& picture, const Image& mask, const Rect& source) {
  // The part is worked out from the picture alone, so the mask must have the same size.
  const Rect part = source.intersected({0, 0, picture.width(), picture.height()});
  const std::optional<RectF> shown = targetOf(target, source, part);
  if (!shown) return;
  onTarget(*shown, [&](const RectF& place) { drawn().maskedImage(place, picture, mask, part); });
}

void MetafileCanvas::fillRect(const RectF& target, std::uint32_t rule) {
  // Tiles are laid as plain images, which fits a copy but no rule that looks at the pixels below.
  if (now.brush.tile && BlitRule(rule) == BlitRule::PatternCopy) {
    Path shape;
    shape.addRect(target);
    return fillTiles(mapped(shape, toSurface()), *now.brush.tile);
  }
  onTarget(target, [&](const RectF& place) {
    const RectF upright{std::min(place.left, place.right), std::min(place.top, place.bottom),
                        std::max(place.left, place.right), std::max(place.top, place.bottom)};
    drawn().patternBlit(upright, surfaceBrush(), BlitRule(rule));
  });
}

void MetafileCanvas::setPixel(PointF at, Color color) {
  // The null tile matters: with a tiled brush, fillRect would lay tiles instead of the color.
  const LogicalBrush before = std::exchange(now.brush, {Brush::solid(color), nullptr});
  fillRect({at.x, at.y, at.x + 1, at.y + 1}, std::uint32_t(BlitRule::PatternCopy));
  now.brush = before;
}

void MetafileCanvas::fillRegion(const Path& region, const LogicalBrush& brush) {
  // The whole state is put back, so nothing set for the region outlasts it.
  const State before = now;
  now.brush = brush;
  now.fillRule = FillRule::Winding;
  draw(region, false, true);
  now = before;
}

void MetafileCanvas::invertRegion(const Path& region) {
  // Its table is 0101, the opposite of the pixel for either value of the brush.
  constexpr int Inverted = 6;
  const int before = std::exchange(now.rule, Inverted);
  fillRegion(region, {Brush::solid(Black), nullptr});
  now.rule = before;
}

// What lies farther inside than the frame is wide is found from outside: all that is not the region grows by that
// width.
void MetafileCanvas::frameRegion(const Path& region, const LogicalBrush& brush, PointF width) {
  const Region all = Region::fromPath(region, FillRule::Winding);
  const Rect box = all.bounds();
  // A width beyond the region's box reaches no farther, and the limit keeps the conversion to int
  // within range.
  const int across = int(std::clamp(std::abs(width.x), 1., double(box.width()) + 1));
  const int down = int(std::clamp(std::abs(width.y), 1., double(box.height()) + 1));
  // One pixel of margin gives the outer sides a neighbour to grow from, even where the region
  // fills its box.
  const Region outside = Region({box.left - 1, box.top - 1, box.right + 1, box.bottom + 1}).without(all);
  Path grown, frame;
  for (const Rect& r : outside.rects()) {
    grown.addRect({r.left - across + 0., r.top - down + 0., r.right + across + 0., r.bottom + down + 0.});
  }
  // For a square from 0 to 10 and a width of 2, the strip from -1 to 0 grows to -3 to 2, which
  // leaves 0 to 2 of the square as its left edge.
  const Region edge = all.intersected(Region::fromPath(grown, FillRule::Winding));
  for (const Rect& r : edge.rects()) frame.addRect(r);
  fillRegion(frame, brush);
}

void MetafileCanvas::beginOutline() {
  outline_ = {};
  gathering_ = true;
  widened_ = false;
}

void MetafileCanvas::dropOutline() {
  outline_ = {};
  gathering_ = false;
}

void MetafileCanvas::closeFigure() {
  if (!outline_.empty()) outline_.close();
}

void MetafileCanvas::widenOutline() {
  gathering_ = false;
  // The pen of this moment counts, not the one in force when the outline is drawn.
  const Path area = penArea(mapped(outline_, before_), surfacePen(), surface_.facts().dotsPerInchX);
  outline_ = mapped(area, before_.inverted());
  widened_ = true;
}

void MetafileCanvas::drawOutline(bool stroke, bool fill) {
  gathering_ = false;
  const FillRule before = now.fillRule;
  if (widened_) now.fillRule = FillRule::Winding;  // such an area lies upon itself at its corners
  // Calls paint directly, as the outline is in surface coordinates already.
  paint(outline_, stroke ? surfacePen() : Pen::none(), fill);
  now.fillRule = before;
  outline_ = {};
}

bool MetafileCanvas::clipToOutline(ClipBy by) {
  gathering_ = false;
  // The outline is used up even if clip refuses the way of joining.
  const Path outline = std::move(outline_);
  outline_ = {};
  return clip(outline, widened_ ? FillRule::Winding : now.fillRule, by);
}

bool MetafileCanvas::clip(const Path& outline, FillRule rule, ClipBy by) {
  // Clips here can only narrow, so the two ways that could widen them are refused before anything
  // changes.
  if (by == ClipBy::Union || by == ClipBy::ExclusiveOr) return false;
  if (by == ClipBy::Replace) resetClip();
  narrow({outline, rule, by == ClipBy::Exclude ? ClipMode::Exclude : ClipMode::Intersect});
  return true;
}

void MetafileCanvas::narrow(Clip clip) {
  drawn().clipPath(clip.outline, clip.rule, clip.mode);
  remember(std::move(clip));
}

void MetafileCanvas::remember(Clip clip) {
  if (clips_.size() >= MostClips) return;
  clips_.push_back(std::move(clip));
  ++now.clips;
}

bool MetafileCanvas::clipDevice(const Path& pixels, ClipBy by) {
  // Skips the world and page mappings, as the path is in device pixels.
  return clip(mapped(pixels, deviceToSurface_), FillRule::Winding, by);
}

void MetafileCanvas::clipRect(const RectF& rect, ClipMode mode) {
  onTarget(rect, [&](const RectF& place) {
    drawn().clipRect({std::min(place.left, place.right), std::min(place.top, place.bottom),
                      std::max(place.left, place.right), std::max(place.top, place.bottom)},
                     mode);
  });
  Path outline;
  outline.addRect(rect);
  // Kept as a path in surface coordinates, so that moveClip can shift it whatever the mapping is
  // by then.
  remember({mapped(outline, toSurface()), FillRule::Alternate, mode});
}

void MetafileCanvas::resetClip() {
  drawn().resetClip(base_);
  // The entries stay in the list, as saved states may count on them; this state merely steps past
  // them. A first of 2 with 3 clips becomes 5 with none.
  now.firstClip += now.clips;
  now.clips = 0;
}

bool MetafileCanvas::moveClip(PointF by) {
  const Matrix matrix = toSurface();
  const Matrix shift = Matrix::translation(matrix.a * by.x + matrix.c * by.y, matrix.b * by.x + matrix.d * by.y);
  const std::size_t first = now.firstClip, count = now.clips;
  // Each clip is added again in its moved form, so there must be room for all. Testing before the
  // reset leaves the clip as it was on failure.
  if (clips_.size() + count > MostClips) return false;
  resetClip();
  for (std::size_t i = first; i < first + count; ++i) {
    // A copy, because narrow appends to clips_, which may move its elements.
    const Clip clip = clips_[i];
    narrow({mapped(clip.outline, shift), clip.rule, clip.mode});
  }
  return true;
}

}  // namespace fv
