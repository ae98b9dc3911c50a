/*
 * Plays one record of a Windows metafile on a canvas. The type word picks a case, and the case
 * takes the fields off a reader in the order in which they are stored, so the order of the reads
 * is the format itself. Settings go into the canvas's current state and created objects into a
 * numbered table; both outlast the record, while the reader lives for one record only. Drawing
 * cases build a path, text or image in logical units and leave the rest to the canvas. A record
 * that creates an object fills a place in the table even when it reports failure, because later
 * records name objects by number.
 */
#include "platform/files/code_page.h"
#include "platform/graphics/metafiles/metafile_objects.h"

namespace fv {

namespace {

// Reads one record's fields, which stand there last first, and draws what they say.
class WindowsRecord {
 public:
  // Reading starts at byte 6, behind the four bytes of size and the two of type. The whole record
  // is kept as well, since blit() judges by its full length.
  WindowsRecord(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record)
      : canvas_(canvas), objects_(objects), record_(record), in_(record, 6) {}

  bool play(Wmf type);

 private:
  // The height is stored first, so it must be read in a statement of its own before the width. The
  // words 20, 10 give the point (10, 20).
  PointF reversedPoint() {
    const double y = in_.i16();
    return {double(in_.i16()), y};
  }
  PointF point() {
    const double x = in_.i16();
    return {x, double(in_.i16())};
  }
  // The far corner is stored before the near one. The words 40, 30, 20, 10 become left 10, top 20,
  // right 30, bottom 40.
  RectF reversedRect() {
    const PointF end = reversedPoint(), start = reversedPoint();
    return {start.x, start.y, end.x, end.y};
  }
  // The sum is formed in doubles, so a corner at 32000 with a size of 1000 ends at 33000 and does
  // not wrap as 16 bits would.
  RectF reversedPlace() {  // size, then corner
    const PointF size = reversedPoint(), corner = reversedPoint();
    return {corner.x, corner.y, corner.x + size.x, corner.y + size.y};
  }
  static Rect part(PointF corner, PointF size) {
    return {int(corner.x), int(corner.y), int(corner.x + size.x), int(corner.y + size.y)};
  }

  bool shape(bool closed);
  bool polygons();
  bool arc(MetafileCanvas::ArcKind kind);
  bool createFont();
  bool createPalette();
  bool createPattern();
  bool createRegion();
  std::optional<RecordBitmap> bitmap(std::uint32_t colorUse);
  bool text();
  bool placedText();
  bool blit(bool stretched);
  bool stretchedBitmap();
  bool plainBitmap();

  MetafileCanvas& canvas_;
  MetafileObjects& objects_;
  Bytes record_;
  ByteReader in_;
};

bool WindowsRecord::play(Wmf type) {
  using Kind = MetafileCanvas::ArcKind;
  MetafileCanvas::State& now = canvas_.now;
  switch (type) {
    // These succeed without effect. Their fields may stay unread, because the next record gets a
    // reader of its own.
    case Wmf::Eof:
    case Wmf::Escape:
    case Wmf::SetRelAbs:
    case Wmf::SetMapperFlags:
    case Wmf::SetStretchBltMode:
    case Wmf::SetLayout:
    case Wmf::RealizePalette:
    case Wmf::ResizePalette:
    case Wmf::SetPalEntries:
    case Wmf::AnimatePalette:
    // The picture's box has its place already, whatever device it was made for.
    case Wmf::SetMapMode:
    case Wmf::SetViewportOrg:
    case Wmf::SetViewportExt:
    case Wmf::OffsetViewportOrg:
    case Wmf::ScaleViewportExt:
      return true;

    case Wmf::SetWindowOrg:
      now.windowOrigin = reversedPoint();
      return true;
    case Wmf::SetWindowExt:
      now.windowExtent = reversedPoint();
      return true;
    case Wmf::OffsetWindowOrg: {
      const PointF by = reversedPoint();
      now.windowOrigin = {now.windowOrigin.x + by.x, now.windowOrigin.y + by.y};
      return true;
    }
    case Wmf::ScaleWindowExt: {
      const PointF below = reversedPoint(), above = reversedPoint();  // height first: y / x, then the width's
      // Both pairs hold the divisor first, then the factor. The words 2, 1, 4, 3 turn an extent of
      // 400 by 200 into 300 by 100: the width times 3/4, the height times 1/2. A divisor of zero
      // leaves the extent as it was and fails.
      const double tall[] = {below.y, below.x}, wide[] = {above.y, above.x};
      if (tall[0] == 0 || wide[0] == 0) return false;
      now.windowExtent = {now.windowExtent.x * wide[1] / wide[0], now.windowExtent.y * tall[1] / tall[0]};
      return true;
    }
    case Wmf::SaveDc:
      return canvas_.save();
    case Wmf::RestoreDc:
      // The level is read as signed, since a negative one counts back from the latest save.
      return canvas_.restore(in_.i16());

    case Wmf::SetBkMode:
      now.opaque = in_.u16() == 2;
      return true;
    case Wmf::SetPolyFillMode:
      now.fillRule = in_.u16() == 2 ? FillRule::Winding : FillRule::Alternate;
      return true;
    case Wmf::SetRop2:
      now.rule = in_.u16();
      return true;
    case Wmf::SetTextAlign:
      now.align = in_.u16();
      return true;
    case Wmf::SetTextColor:
      now.textColor = Color::fromValue(in_.u32());
      return true;
    case Wmf::SetBkColor:
      now.backColor = Color::fromValue(in_.u32());
      return true;
    case Wmf::SetTextCharExtra:
      now.extraSpacing = in_.i16();
      return true;
    case Wmf::SetTextJustification: {
      const int blanks = in_.u16(), extra = in_.i16();
      // The extra space is shared out evenly and may be a fraction: 10 units over 4 blanks add 2.5
      // to each. A count of zero turns the justification off and avoids the division.
      now.extraBlank = blanks == 0 ? 0 : double(extra) / blanks;
      return true;
    }

    case Wmf::SelectObject:
    case Wmf::SelectPalette:
      return objects_.select(in_.u16(), canvas_);
    case Wmf::DeleteObject:
      return objects_.remove(in_.u16());
    case Wmf::CreatePenIndirect: {
      const std::uint32_t style = in_.u16();
      // The width is stored as a point of which only x counts. Both halves must still be read, or
      // the colour after them would start two bytes early.
      const double width = point().x;
      return objects_.putInFirstGap(penOf(style, width, in_.u32()));
    }
    case Wmf::CreateBrushIndirect: {
      const std::uint32_t style = in_.u16(), color = in_.u32();
      const std::optional<LogicalBrush> brush = brushOf(style, color, in_.u16());
      // A brush that is not known takes its number all the same.
      return objects_.putInFirstGap(brush.value_or(LogicalBrush{Brush::solid(Color::fromValue(color)), nullptr})) &&
             brush;
    }
    case Wmf::CreatePatternBrush:
      // The record is not drawn from, but an empty brush takes its place. Without it the next
      // object created would get this number, and later selections would pick the wrong one.
      objects_.putInFirstGap(LogicalBrush());
      return false;
    case Wmf::DibCreatePatternBrush:
      return createPattern();
    case Wmf::CreateFontIndirect:
      return createFont();
    case Wmf::CreatePalette:
      return createPalette();
    case Wmf::CreateRegion:
      return createRegion();

    case Wmf::MoveTo:
      now.point = reversedPoint();
      return true;
    case Wmf::LineTo: {
      Path line;
      line.moveTo(now.point);
      line.lineTo(reversedPoint());
      canvas_.drawOn(line);
      return true;
    }
    case Wmf::Polygon:
      return shape(true);
    case Wmf::Polyline:
      return shape(false);
    case Wmf::PolyPolygon:
      return polygons();
    case Wmf::Rectangle:
      canvas_.drawRect(reversedRect());
      return true;
    case Wmf::Ellipse:
      canvas_.drawEllipse(reversedRect());
      return true;
    case Wmf::RoundRect: {
      const PointF corner = reversedPoint();
      // The record holds the full width and height of the corner's ellipse, while the canvas gets
      // half of each: 20 by 10 becomes 10 and 5.
      canvas_.drawRect(reversedRect(), corner.x / 2, corner.y / 2);
      return true;
    }
    case Wmf::Arc:
      return arc(Kind::Open);
    case Wmf::Chord:
      return arc(Kind::Chord);
    case Wmf::Pie:
      return arc(Kind::Pie);
    case Wmf::SetPixel: {
      const Color color = Color::fromValue(in_.u32());
      canvas_.setPixel(reversedPoint(), color);
      return true;
    }

    case Wmf::IntersectClipRect:
      canvas_.clipRect(reversedRect(), ClipMode::Intersect);
      return true;
    case Wmf::ExcludeClipRect:
      canvas_.clipRect(reversedRect(), ClipMode::Exclude);
      return true;
    case Wmf::SelectClipRegion: {
      const Path* region = objects_.region(in_.u16());
      // A region replaces the clip and is handed over as device coordinates. A number that yields
      // no region lifts the clip, and that counts as success.
      if (region) return canvas_.clipDevice(*region, MetafileCanvas::ClipBy::Replace);
      canvas_.resetClip();
      return true;
    }
    case Wmf::FillRegion:
    case Wmf::PaintRegion:
    case Wmf::InvertRegion: {
      const Path* region = objects_.region(in_.u16());
      // Only FillRegion carries a second number, that of its brush. The others must not read one
      // and go by the selected brush.
      const LogicalBrush* brush = type == Wmf::FillRegion ? objects_.brush(in_.u16()) : &now.brush;
      if (!region || !brush) return false;
      type == Wmf::InvertRegion ? canvas_.invertRegion(*region) : canvas_.fillRegion(*region, *brush);
      return true;
    }

    case Wmf::TextOut:
      return text();
    case Wmf::ExtTextOut:
      return placedText();

    case Wmf::PatBlt: {
      const std::uint32_t rule = in_.u32();
      canvas_.fillRect(reversedPlace(), rule);
      return true;
    }
    case Wmf::DibBitBlt:
      return blit(false);
    case Wmf::DibStretchBlt:
      return blit(true);
    case Wmf::StretchDib:
      return stretchedBitmap();
    case Wmf::SetDibToDev:
      return plainBitmap();

    default:
      return false;
  }
}

bool WindowsRecord::shape(bool closed) {
  const std::size_t count = in_.u16();
  // A point takes four bytes, so a count beyond what is left is refused before anything is drawn.
  if (count > in_.left() / 4) return false;
  Path shape;
  for (std::size_t i = 0; i < count; ++i) i == 0 ? shape.moveTo(point()) : shape.lineTo(point());
  // With no points there was no moveTo, hence nothing to close.
  if (closed && count > 0) shape.close();
  canvas_.draw(shape, true, closed);
  return true;
}

bool WindowsRecord::polygons() {
  // All the counts stand ahead of the first point, so they are collected before any polygon is
  // read. Their number is capped by the bytes left, which keeps a false count from claiming a
  // large allocation.
  std::vector<std::size_t> counts(std::min<std::size_t>(in_.u16(), in_.left() / 2));
  for (std::size_t& count : counts) count = in_.u16();
  Path shape;
  for (const std::size_t count : counts) {
    // One polygon that does not fit drops the whole record, including those already read, because
    // drawing happens once at the end. Drawing them as one path lets the fill rule act across
    // overlapping polygons.
    if (count > in_.left() / 4) return false;
    Polygon polygon(count);
    for (PointF& p : polygon) p = point();
    shape.addPolygon(polygon);
  }
  canvas_.draw(shape, true, true);
  return true;
}

bool WindowsRecord::arc(MetafileCanvas::ArcKind kind) {
  // The end of the arc is stored before its start, and the box comes last, so both points must be
  // read before reversedRect().
  const PointF to = reversedPoint(), from = reversedPoint();
  canvas_.drawArc(reversedRect(), from, to, kind);
  return true;
}

bool WindowsRecord::createFont() {
  LogicalFont font = readFont<std::int16_t>(in_);
  std::u32string family;
  // The name ends at a zero byte, after 32 letters or with the record, whichever comes first. Each
  // byte is one character here.
  while (in_.left() > 0 && family.size() < 32) {
    const std::uint8_t letter = in_.u8();
    if (letter == 0) break;
    family.push_back(characterOfCode(letter));
  }
  font.family = utf8OfCharacters(family);
  // The font is stored before the reader is checked, so a record cut short still uses up its
  // number.
  return objects_.putInFirstGap(font) && in_.good();
}

bool WindowsRecord::createPalette() {
  in_.skip(2);
  std::vector<Color> colors(std::min<std::size_t>(in_.u16(), in_.left() / 4));
  for (Color& color : colors) color = Color::fromValue(in_.u32());
  return objects_.putInFirstGap(colors);
}

bool WindowsRecord::createPattern() {
  in_.skip(2);
  std::optional<RecordBitmap> found = bitmap(in_.u16());
  LogicalBrush brush;
  if (found) brush = patternBrush(std::move(found->image), canvas_, false);
  // The brush is stored first, so that the number is taken even when no bitmap could be read.
  // Moving the image out does not empty the optional, which therefore still tells whether there
  // was one.
  return objects_.putInFirstGap(brush) && found;
}

// Bands of the region from the top: each with the sides of its pieces.
bool WindowsRecord::createRegion() {
  in_.skip(10);
  const std::size_t bands = in_.u16();
  in_.skip(10);
  Path region;
  for (std::size_t i = 0; i < bands && in_.good(); ++i) {
    const std::size_t sides = in_.u16();
    const double top = in_.i16(), bottom = in_.i16();
    // The sides come in pairs of left and right, so a count of 4 gives two rectangles of the same
    // top and bottom. The check of the bytes left stops a false count early.
    for (std::size_t k = 0; k + 1 < sides && in_.left() >= 4; k += 2) {
      const double left = in_.i16();
      region.addRect({left, top, double(in_.i16()), bottom});
    }
    // Each band repeats its count at the end. Without this skip the next band would take that word
    // for its own count.
    in_.skip(2);
  }
  return objects_.putInFirstGap(region) && in_.good();
}

// From here to the end of the record.
std::optional<RecordBitmap> WindowsRecord::bitmap(std::uint32_t colorUse) {
  // This uses up the reader, so all other fields must be read before the call.
  const Bytes all = in_.take(in_.left());
  const std::optional<BitmapHeader> header = readBitmapHeader(all);
  constexpr std::uint32_t PaletteNumbers = 1;
  if (!header) return std::nullopt;
  // Palette numbers take two bytes each in place of a four-byte colour, so the rows begin sooner:
  // 256 entries fill 512 bytes, not 1024.
  const std::size_t rows = colorUse == PaletteNumbers ? header->colorsAt + header->colors * 2 : header->rowsAt;
  if (rows > all.size()) return std::nullopt;
  return readRecordBitmap(all, all.subspan(rows), colorUse, objects_.palette());
}

static std::u32string lettersOf(Bytes codes) {
  std::u32string letters;
  for (const std::uint8_t code : codes) letters.push_back(characterOfCode(code));
  return letters;
}

bool WindowsRecord::text() {
  LogicalText text;
  const std::size_t count = in_.u16();
  const Bytes codes = in_.take(count);
  // Letters are padded to a whole word: five of them take six bytes. The position follows, so it
  // would be misread without the skip.
  if (count % 2 != 0) in_.skip(1);
  text.characters = lettersOf(codes);
  text.at = reversedPoint();
  if (in_.good()) canvas_.drawText(text);
  return in_.good();
}

bool WindowsRecord::placedText() {
  enum Options { FillsBox = 2, ClipsToBox = 4 };
  LogicalText text;
  text.at = reversedPoint();
  const std::size_t count = in_.u16();
  const int options = in_.u16();
  text.fillsBox = options & FillsBox;
  text.clipsToBox = options & ClipsToBox;
  // The box is in the record only when one of the two options asks for it. Unlike the position, it
  // is stored with x before y and the near corner first.
  if (text.fillsBox || text.clipsToBox) {
    const PointF start = point(), end = point();
    text.box = {start.x, start.y, end.x, end.y};
  }
  text.characters = lettersOf(in_.take(count));
  if (!in_.good()) return false;
  // The padding is skipped only after the check, so a record that ends right behind an odd number
  // of letters is still drawn.
  if (count % 2 != 0) in_.skip(1);
  // Advances are taken for all the letters or for none; a partial list is ignored.
  if (in_.left() >= count * 2) {
    for (std::size_t i = 0; i < count; ++i) text.advances.push_back(in_.i16());
  }
  canvas_.drawText(text);
  return true;
}

bool WindowsRecord::blit(bool stretched) {
  const std::uint32_t rule = in_.u32();
  const PointF size = stretched ? reversedPoint() : PointF();
  const PointF corner = reversedPoint();
  // Without a bitmap the record is just as long as its type says, with an empty word between.
  const std::size_t shortest = (ByteReader(record_, 4).u16() >> 8) + 3u;
  // The high byte of the type counts the words after the header, less the empty one, and the
  // header adds three. Unstretched, these are the rule's two words, two for the source corner, one
  // empty and four for the target, with the header 12. Longer records carry a bitmap and have no
  // empty word.
  const bool brushAlone = record_.size() / 2 == shortest;
  if (brushAlone) in_.skip(2);
  const RectF target = reversedPlace();
  if (brushAlone) {
    canvas_.fillRect(target, rule);
    return in_.good();
  }
  const std::optional<RecordBitmap> found = bitmap(0);
  if (!found) return false;
  // An unstretched record stores no source size, so the target's serves: a corner at (8, 0) and a
  // target of 32 by 16 take the source from (8, 0) to (40, 16).
  canvas_.drawImage(target, found->image, part(corner, stretched ? size : PointF(target.width(), target.height())),
                    rule);
  return true;
}

bool WindowsRecord::stretchedBitmap() {
  const std::uint32_t rule = in_.u32(), colorUse = in_.u16();
  const PointF size = reversedPoint(), corner = reversedPoint();
  const RectF target = reversedPlace();
  const std::optional<RecordBitmap> found = bitmap(colorUse);
  if (!found) return false;
  Rect source = part(corner, size);
  // The source counts from the bottom of a bitmap that is stored so.
  const int height = found->header.size.height;
  // Top and bottom trade places as they are flipped. In a bitmap 100 high, rows 10 to 30 from the
  // bottom are rows 70 to 90 from the top.
  if (!found->header.topDown) source = {source.left, height - source.bottom, source.right, height - source.top};
  canvas_.drawImage(target, found->image, source, rule);
  return true;
}

bool WindowsRecord::plainBitmap() {
  const std::uint32_t colorUse = in_.u16();
  in_.skip(8);
  const PointF size = reversedPoint(), at = reversedPoint();
  const std::optional<RecordBitmap> found = bitmap(colorUse);
  if (!found) return false;
  // The size is in device pixels but the corner is in logical units, so the size is converted
  // before the two are added.
  const PointF length = canvas_.lengthOfPixels(size);
  canvas_.drawImage({at.x, at.y, at.x + length.x, at.y + length.y}, found->image,
                    {0, 0, found->image.width(), found->image.height()}, std::uint32_t(BlitRule::SourceCopy));
  return true;
}

}  // namespace

bool playWindowsRecord(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record) {
  // The type word follows the four bytes of size. A value that no case knows falls to the default
  // and gives false.
  return WindowsRecord(canvas, objects, record).play(Wmf(ByteReader(record, 4).u16()));
}

}  // namespace fv
