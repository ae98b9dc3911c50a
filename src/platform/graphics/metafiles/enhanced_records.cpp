#include <cmath>

#include "platform/files/code_page.h"
#include "platform/graphics/metafiles/enhanced_fields.h"

namespace fv {

namespace {

class EnhancedRecord : EnhancedFields {
 public:
  using EnhancedFields::EnhancedFields;

  bool play(Emr type);

 private:
  using ClipBy = MetafileCanvas::ClipBy;
  static constexpr std::size_t TextAt = 36;

  bool shapes(bool several, bool small, bool closed);
  bool curves(bool small, bool goesOn);
  bool linesOn(bool small);
  bool mixed(bool small);
  bool transform(bool changes);
  bool arcs(MetafileCanvas::ArcKind kind);
  bool angleArc();
  bool createFont();
  bool createPen();
  bool createPalette();
  bool createPattern(bool inTextColors);
  bool text(std::size_t place, bool wide);
  bool texts(bool wide);
  bool smallText();
  std::optional<Path> regionAt(std::size_t place, std::size_t size);
  bool clipRegion();
};

bool EnhancedRecord::play(Emr type) {
  using Kind = MetafileCanvas::ArcKind;
  MetafileCanvas::State& now = canvas_.now;
  switch (type) {
    case Emr::Header:
    case Emr::Eof:
    case Emr::GdiComment:
    case Emr::SetBrushOrgEx:
    case Emr::SetMapperFlags:
    case Emr::SetStretchBltMode:
    case Emr::SetColorAdjustment:
    case Emr::SetMetaRgn:
    case Emr::SetMiterLimit:
    case Emr::SetPaletteEntries:
    case Emr::ResizePalette:
    case Emr::RealizePalette:
    case Emr::SetIcmMode:
    case Emr::FlattenPath:
      return true;

    case Emr::SetWindowExtEx:
      now.windowExtent = point();
      return true;
    case Emr::SetWindowOrgEx:
      now.windowOrigin = point();
      return true;
    case Emr::SetViewportExtEx:
      now.viewportExtent = point();
      return true;
    case Emr::SetViewportOrgEx:
      now.viewportOrigin = point();
      return true;
    case Emr::ScaleWindowExtEx:
    case Emr::ScaleViewportExtEx: {
      PointF& extent = type == Emr::ScaleWindowExtEx ? now.windowExtent : now.viewportExtent;
      const double factors[] = {double(in_.i32()), double(in_.i32()), double(in_.i32()), double(in_.i32())};
      if (factors[1] == 0 || factors[3] == 0) return false;
      extent = {extent.x * factors[0] / factors[1], extent.y * factors[2] / factors[3]};
      return true;
    }
    case Emr::SetMapMode:
      canvas_.setMapMode(int(in_.u32()));
      return true;
    case Emr::SetWorldTransform:
      return transform(false);
    case Emr::ModifyWorldTransform:
      return transform(true);
    case Emr::SaveDc:
      return canvas_.save();
    case Emr::RestoreDc:
      return canvas_.restore(in_.i32());

    case Emr::SetBkMode:
      now.opaque = in_.u32() == 2;
      return true;
    case Emr::SetPolyFillMode:
      now.fillRule = in_.u32() == 2 ? FillRule::Winding : FillRule::Alternate;
      return true;
    case Emr::SetRop2:
      now.rule = in_.i32();
      return true;
    case Emr::SetTextAlign:
      now.align = in_.u32();
      return true;
    case Emr::SetTextColor:
      now.textColor = Color::fromValue(in_.u32());
      return true;
    case Emr::SetBkColor:
      now.backColor = Color::fromValue(in_.u32());
      return true;
    case Emr::SetArcDirection:
      now.clockwiseArcs = in_.u32() == 2;
      return true;

    case Emr::SelectObject: {
      const std::uint32_t number = in_.u32();
      return number >> 31 ? objects_.selectStock(number & 0x7FFFFFFF, canvas_) : objects_.select(number, canvas_);
    }
    case Emr::SelectPalette: {
      const std::uint32_t number = in_.u32();
      return number >> 31 || objects_.select(number, canvas_);
    }
    case Emr::DeleteObject:
      return objects_.remove(in_.u32());
    case Emr::CreatePen: {
      const std::uint32_t number = in_.u32(), style = in_.u32();
      const double width = point().x;
      return objects_.put(number, penOf(style, width, in_.u32()));
    }
    case Emr::ExtCreatePen:
      return createPen();
    case Emr::CreateBrushIndirect: {
      const std::uint32_t number = in_.u32(), style = in_.u32(), color = in_.u32();
      const std::optional<LogicalBrush> brush = brushOf(style, color, in_.u32());
      return brush && objects_.put(number, *brush);
    }
    case Emr::CreateMonoBrush:
      return createPattern(true);
    case Emr::CreateDibPatternBrushPt:
      return createPattern(false);
    case Emr::CreatePalette:
      return createPalette();
    case Emr::ExtCreateFontIndirectW:
      return createFont();

    case Emr::MoveToEx:
      now.point = point();
      return true;
    case Emr::LineTo: {
      Path line;
      line.moveTo(now.point);
      line.lineTo(point());
      canvas_.drawOn(line);
      return true;
    }
    case Emr::Polygon:
      return shapes(false, false, true);
    case Emr::Polyline:
      return shapes(false, false, false);
    case Emr::PolyPolygon:
      return shapes(true, false, true);
    case Emr::PolyPolyline:
      return shapes(true, false, false);
    case Emr::Polygon16:
      return shapes(false, true, true);
    case Emr::Polyline16:
      return shapes(false, true, false);
    case Emr::PolyPolygon16:
      return shapes(true, true, true);
    case Emr::PolyPolyline16:
      return shapes(true, true, false);
    case Emr::PolyBezier:
      return curves(false, false);
    case Emr::PolyBezier16:
      return curves(true, false);
    case Emr::PolyBezierTo:
      return curves(false, true);
    case Emr::PolyBezierTo16:
      return curves(true, true);
    case Emr::PolylineTo:
      return linesOn(false);
    case Emr::PolylineTo16:
      return linesOn(true);
    case Emr::PolyDraw:
      return mixed(false);
    case Emr::PolyDraw16:
      return mixed(true);
    case Emr::Rectangle:
      canvas_.drawRect(rect());
      return true;
    case Emr::Ellipse:
      canvas_.drawEllipse(rect());
      return true;
    case Emr::RoundRect: {
      const RectF box = rect();
      const PointF corner = point();
      canvas_.drawRect(box, corner.x / 2, corner.y / 2);
      return true;
    }
    case Emr::Arc:
      return arcs(Kind::Open);
    case Emr::Chord:
      return arcs(Kind::Chord);
    case Emr::Pie:
      return arcs(Kind::Pie);
    case Emr::ArcTo:
      return arcs(Kind::FromPoint);
    case Emr::AngleArc:
      return angleArc();
    case Emr::SetPixelV: {
      const PointF p = point();
      canvas_.setPixel(p, Color::fromValue(in_.u32()));
      return true;
    }

    case Emr::BeginPath:
      canvas_.beginOutline();
      return true;
    case Emr::EndPath:
      canvas_.endOutline();
      return true;
    case Emr::CloseFigure:
      canvas_.closeFigure();
      return true;
    case Emr::AbortPath:
      canvas_.dropOutline();
      return true;
    case Emr::FillPath:
      canvas_.drawOutline(false, true);
      return true;
    case Emr::StrokePath:
      canvas_.drawOutline(true, false);
      return true;
    case Emr::StrokeAndFillPath:
      canvas_.drawOutline(true, true);
      return true;
    case Emr::WidenPath:
      canvas_.widenOutline();
      return true;
    case Emr::SelectClipPath:
      return canvas_.clipToOutline(ClipBy(in_.u32()));

    case Emr::IntersectClipRect:
      canvas_.clipRect(rect(), ClipMode::Intersect);
      return true;
    case Emr::ExcludeClipRect:
      canvas_.clipRect(rect(), ClipMode::Exclude);
      return true;
    case Emr::OffsetClipRgn:
      return canvas_.moveClip(point());
    case Emr::ExtSelectClipRgn:
      return clipRegion();
    case Emr::FillRgn: {
      const std::optional<Path> region = regionAt(32, at(24));
      const LogicalBrush* brush = objects_.brush(at(28));
      if (region && brush) canvas_.fillRegion(*region, *brush);
      return region && brush;
    }
    case Emr::FrameRgn: {
      const std::optional<Path> region = regionAt(40, at(24));
      const LogicalBrush* brush = objects_.brush(at(28));
      in_.seek(32);
      if (region && brush) canvas_.frameRegion(*region, *brush, point());
      return region && brush;
    }
    case Emr::PaintRgn:
    case Emr::InvertRgn: {
      const std::optional<Path> region = regionAt(28, at(24));
      if (!region) return false;
      type == Emr::PaintRgn ? canvas_.fillRegion(*region, now.brush) : canvas_.invertRegion(*region);
      return true;
    }

    case Emr::ExtTextOutA:
      return text(TextAt, false);
    case Emr::ExtTextOutW:
      return text(TextAt, true);
    case Emr::PolyTextOutA:
      return texts(false);
    case Emr::PolyTextOutW:
      return texts(true);
    case Emr::SmallTextOut:
      return smallText();

    default:
      return playEnhancedBitmap(canvas_, objects_, record_);
  }
}

bool EnhancedRecord::shapes(bool several, bool small, bool closed) {
  in_.seek(AfterBounds);
  std::vector<std::uint32_t> counts = {0};
  if (several) counts.resize(std::min<std::size_t>(in_.u32(), record_.size()));
  const std::size_t total = in_.u32();
  if (several) {
    for (std::uint32_t& count : counts) count = in_.u32();
  } else {
    counts[0] = std::uint32_t(total);
  }
  Path shape;
  for (const std::uint32_t count : counts) {
    if (count > in_.left() / (small ? 4 : 8)) return false;
    for (std::uint32_t i = 0; i < count; ++i) {
      const PointF p = small ? smallPoint() : point();
      i == 0 ? shape.moveTo(p) : shape.lineTo(p);
    }
    if (closed && count > 0) shape.close();
  }
  canvas_.draw(shape, true, closed);
  return in_.good();
}

bool EnhancedRecord::curves(bool small, bool goesOn) {
  in_.seek(AfterBounds);
  std::size_t count = in_.u32();
  if (count > in_.left() / (small ? 4 : 8)) return false;
  const auto next = [&] { return small ? smallPoint() : point(); };
  Path line;
  line.moveTo(goesOn || count == 0 ? canvas_.now.point : next());
  if (!goesOn && count > 0) --count;
  for (; count >= 3; count -= 3) {
    const PointF first = next(), second = next();
    line.cubicTo(first, second, next());
  }
  goesOn ? canvas_.drawOn(line) : canvas_.draw(line, true, false);
  return true;
}

bool EnhancedRecord::linesOn(bool small) {
  in_.seek(AfterBounds);
  const std::size_t count = in_.u32();
  if (count > in_.left() / (small ? 4 : 8)) return false;
  Path line;
  line.moveTo(canvas_.now.point);
  for (std::size_t i = 0; i < count; ++i) line.lineTo(small ? smallPoint() : point());
  canvas_.drawOn(line);
  return true;
}

bool EnhancedRecord::mixed(bool small) {
  in_.seek(AfterBounds);
  const std::size_t count = in_.u32(), size = small ? 4 : 8;
  if (count > in_.left() / (size + 1)) return false;
  ByteReader kinds(record_, in_.position() + count * size);
  constexpr int Closes = 1, Line = 2, Curve = 4, Move = 6;
  Path line;
  line.moveTo(canvas_.now.point);
  for (std::size_t i = 0; i < count; ++i) {
    const int kind = kinds.u8();
    const PointF p = small ? smallPoint() : point();
    if ((kind & ~Closes) == Move) {
      line.moveTo(p);
    } else if ((kind & ~Closes) == Line) {
      line.lineTo(p);
    } else if ((kind & ~Closes) == Curve && i + 2 < count) {
      const PointF second = small ? smallPoint() : point();
      line.cubicTo(p, second, small ? smallPoint() : point());
      kinds.skip(1);
      i += 2;
      if (kinds.u8() & Closes) line.close();
      continue;
    } else {
      return false;
    }
    if (kind & Closes) line.close();
  }
  canvas_.drawOn(line);
  return true;
}

bool EnhancedRecord::transform(bool changes) {
  Matrix given;
  for (double* value : {&given.a, &given.b, &given.c, &given.d, &given.dx, &given.dy}) {
    *value = in_.f32();
    if (!std::isfinite(*value)) return false;
  }
  enum Mode { Reset = 1, Before, After, Set };
  const std::uint32_t mode = changes ? in_.u32() : std::uint32_t(Set);
  Matrix& world = canvas_.now.world;
  switch (mode) {
    case Reset:
      world = {};
      return true;
    case Before:
      world = given.then(world);
      return true;
    case After:
      world = world.then(given);
      return true;
    case Set:
      world = given;
      return true;
  }
  return false;
}

bool EnhancedRecord::arcs(MetafileCanvas::ArcKind kind) {
  const RectF box = rect();
  const PointF from = point();
  canvas_.drawArc(box, from, point(), kind);
  return true;
}

bool EnhancedRecord::angleArc() {
  const PointF centre = point();
  const double radius = in_.u32(), start = in_.f32(), sweep = in_.f32();
  if (!std::isfinite(start) || !(std::abs(sweep) <= 3600)) return false;
  Path line;
  line.moveTo(canvas_.now.point);
  line.addArc({centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius}, start, sweep);
  canvas_.drawOn(line);
  return true;
}

bool EnhancedRecord::createFont() {
  const std::uint32_t number = in_.u32();
  LogicalFont font = readFont<std::int32_t>(in_);
  std::u32string family;
  for (int i = 0; i < 32; ++i) {
    const char16_t letter = in_.u16();
    if (letter == 0) break;
    family.push_back(letter);
  }
  font.family = utf8OfCharacters(family);
  return in_.good() && objects_.put(number, font);
}

bool EnhancedRecord::createPen() {
  const std::uint32_t number = in_.u32();
  in_.skip(16);
  const std::uint32_t style = in_.u32(), width = in_.u32(), brush = in_.u32(), color = in_.u32();
  constexpr std::uint32_t Geometric = 0x10000, NoBrush = 1;
  LogicalPen pen = penOf(style, style & Geometric ? width : 0, color);
  if (brush == NoBrush) pen.style = PenStyle::None;
  return in_.good() && objects_.put(number, pen);
}

bool EnhancedRecord::createPalette() {
  const std::uint32_t number = in_.u32();
  in_.skip(2);
  std::vector<Color> colors(std::min<std::size_t>(in_.u16(), in_.left() / 4));
  for (Color& color : colors) color = Color::fromValue(in_.u32());
  return objects_.put(number, colors);
}

bool EnhancedRecord::createPattern(bool inTextColors) {
  const std::uint32_t number = in_.u32();
  std::optional<RecordBitmap> bitmap = bitmapAt(16, 12);
  return bitmap && objects_.put(number, patternBrush(std::move(bitmap->image), canvas_, inTextColors));
}

static void readLetters(ByteReader& reader, std::size_t count, bool wide, std::u32string& letters) {
  for (std::size_t i = 0; i < count && reader.left() >= (wide ? 2 : 1); ++i) {
    if (!wide) {
      letters.push_back(characterOfCode(reader.u8()));
      continue;
    }
    const char32_t unit = reader.u16();
    const bool second =
        unit >= 0xDC00 && unit < 0xE000 && !letters.empty() && letters.back() >= 0xD800 && letters.back() < 0xDC00;
    if (second) {
      letters.back() = 0x10000 + ((letters.back() - 0xD800) << 10) + (unit - 0xDC00);
    } else {
      letters.push_back(unit);
    }
  }
}

enum TextOptions : std::uint32_t {
  FillsBox = 2,
  ClipsToBox = 4,
  GlyphNumbers = 0x10,
  NoBox = 0x100,
  Narrow = 0x200,
  Pairs = 0x2000
};

bool EnhancedRecord::texts(bool wide) {
  constexpr std::size_t Fields = 40;  // of each text; the letters of all of them follow
  const std::size_t count = at(TextAt), start = TextAt + 4;
  if (count > record_.size() / Fields) return false;
  bool whole = true;
  for (std::size_t i = 0; i < count; ++i) whole = text(start + i * Fields, wide) && whole;
  return whole;
}

bool EnhancedRecord::text(std::size_t place, bool wide) {
  in_.seek(place);
  LogicalText text;
  text.at = point();
  const std::size_t count = in_.u32(), offset = in_.u32();
  const std::uint32_t options = in_.u32();
  text.box = rect();
  const std::size_t advances = in_.u32();
  text.fillsBox = options & FillsBox;
  text.clipsToBox = options & ClipsToBox;
  ByteReader letters(record_, offset), steps(record_, advances);
  const std::size_t step = (options & Pairs) != 0 ? 8 : 4;
  if (!in_.good() || (options & GlyphNumbers) || count > letters.left() / (wide ? 2 : 1)) return false;
  readLetters(letters, count, wide, text.characters);
  if (advances != 0 && count <= steps.left() / step) {
    for (std::size_t i = 0; i < text.characters.size(); ++i) {
      text.advances.push_back(steps.i32());
      if (options & Pairs) steps.skip(4);
      if (text.characters[i] > 0xFFFF) steps.skip(step);
    }
  }
  canvas_.drawText(text);
  return true;
}

bool EnhancedRecord::smallText() {
  LogicalText text;
  text.at = point();
  const std::size_t count = in_.u32();
  const std::uint32_t options = in_.u32();
  in_.skip(12);
  if (!(options & NoBox)) text.box = rect();
  text.fillsBox = options & FillsBox;
  text.clipsToBox = options & ClipsToBox;
  if (options & GlyphNumbers) return false;
  readLetters(in_, count, !(options & Narrow), text.characters);
  canvas_.drawText(text);
  return in_.good();
}

std::optional<Path> EnhancedRecord::regionAt(std::size_t place, std::size_t size) {
  ByteReader reader(record_, place);
  const std::size_t header = reader.u32();
  reader.skip(4);
  const std::size_t count = reader.u32();
  reader.seek(place + header);
  if (!reader.good() || size > record_.size() || count > reader.left() / 16) return std::nullopt;
  Path region;
  for (std::size_t i = 0; i < count; ++i) {
    const double left = reader.i32(), top = reader.i32(), right = reader.i32();
    region.addRect({left, top, right, double(reader.i32())});
  }
  return region;
}

bool EnhancedRecord::clipRegion() {
  const std::uint32_t size = in_.u32();
  const ClipBy by = ClipBy(in_.u32());
  if (size == 0) {
    if (by == ClipBy::Replace) canvas_.resetClip();
    return by == ClipBy::Replace;
  }
  const std::optional<Path> region = regionAt(16, size);
  return region && canvas_.clipDevice(*region, by);
}

}  // namespace

bool playEnhancedRecord(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record) {
  const std::uint32_t type = ByteReader(record).u32();
  return EnhancedRecord(canvas, objects, record).play(Emr(type));
}

}  // namespace fv
