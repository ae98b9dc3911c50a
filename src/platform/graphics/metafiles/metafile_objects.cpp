/*
 * Keeps the things that records make under numbers, and turns stored fields into pens, brushes and
 * pictures. Selecting copies an object into the canvas's present state, or a palette into the
 * table's own field, so its slot can be overwritten or emptied while the copy is still drawn with.
 * Refused numbers, styles and bitmaps come back as false, null or nullopt and change no slot.
 */
#include "platform/graphics/metafiles/metafile_objects.h"

#include <algorithm>

#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

bool MetafileObjects::put(std::size_t number, Object object) {
  if (number >= objects_.size()) return false;
  objects_[number] = std::move(object);
  return true;
}

// An empty slot holds the variant's first alternative, index 0. With no gap left the search ends
// at the table's size, which put refuses, so a full table gives false and nothing is overwritten.
bool MetafileObjects::putInFirstGap(Object object) {
  const auto gap = std::find_if(objects_.begin(), objects_.end(), [](const Object& o) { return o.index() == 0; });
  return put(std::size_t(gap - objects_.begin()), std::move(object));
}

// Empty slots and regions give false: a region is fetched by its number and is not part of what is
// selected here.
bool MetafileObjects::select(std::size_t number, MetafileCanvas& canvas) {
  if (number >= objects_.size()) return false;
  const Object& object = objects_[number];
  if (const auto* pen = std::get_if<LogicalPen>(&object)) {
    canvas.now.pen = *pen;
  } else if (const auto* brush = std::get_if<LogicalBrush>(&object)) {
    canvas.now.brush = *brush;
  } else if (const auto* font = std::get_if<LogicalFont>(&object)) {
    canvas.now.font = *font;
  } else if (const auto* palette = std::get_if<std::vector<Color>>(&object)) {
    palette_ = *palette;
  } else {
    return false;
  }
  return true;
}

// Numbers 0 to 4 are solid greys from white to black, 5 is no brush, 6 to 8 are pens and 10 to 17
// fonts; 9 and whatever lies above 17 give false.
bool MetafileObjects::selectStock(std::uint32_t number, MetafileCanvas& canvas) {
  constexpr std::uint8_t Greys[] = {255, 192, 128, 64, 0};
  constexpr std::uint32_t NoBrush = 5, WhitePen = 6, BlackPen = 7, NoPen = 8, FixedFont = 10, OtherFixedFont = 11,
                          SystemFixedFont = 16, LastFont = 17;
  if (number < NoBrush) {
    canvas.now.brush = {Brush::solid({Greys[number], Greys[number], Greys[number]}), nullptr};
  } else if (number == NoBrush) {
    canvas.now.brush = {Brush::none(), nullptr};
  } else if (number <= NoPen) {
    canvas.now.pen = {};
    canvas.now.pen.color = number == WhitePen ? White : Black;
    if (number == NoPen) canvas.now.pen.style = PenStyle::None;
  } else if (number >= FixedFont && number <= LastFont) {
    canvas.now.font = {};
    const bool fixed = number == FixedFont || number == OtherFixedFont || number == SystemFixedFont;
    canvas.now.font.family = fixed ? "Courier New" : "Arial";
  } else {
    return false;
  }
  static_assert(BlackPen < NoPen);
  return true;
}

const LogicalBrush* MetafileObjects::brush(std::size_t number) const {
  return number < objects_.size() ? std::get_if<LogicalBrush>(&objects_[number]) : nullptr;
}

const Path* MetafileObjects::region(std::size_t number) const {
  return number < objects_.size() ? std::get_if<Path>(&objects_[number]) : nullptr;
}

// Three fields share the style: the low four bits are the line, bits 8 to 11 the ends, bits 12 to
// 15 the joins. 0x2201 thus gives a dashed pen with flat ends and mitered joins; values without an
// entry fall back to dotted, round and round.
LogicalPen penOf(std::uint32_t style, double width, std::uint32_t color) {
  constexpr PenStyle Styles[] = {PenStyle::Solid,      PenStyle::Dashed,           PenStyle::Dotted,
                                 PenStyle::DashDotted, PenStyle::DashDoubleDotted, PenStyle::None,
                                 PenStyle::Solid};
  constexpr std::uint32_t InsideFrame = 6;
  LogicalPen pen;
  const std::uint32_t line = style & 0xF;
  pen.style = line < std::size(Styles) ? Styles[line] : PenStyle::Dotted;
  pen.insideFrame = line == InsideFrame;
  pen.width = width;
  pen.color = Color::fromValue(color);
  pen.end = (style >> 8 & 0xF) == 1 ? PenEnd::Square : (style >> 8 & 0xF) == 2 ? PenEnd::Flat : PenEnd::Round;
  pen.join = (style >> 12 & 0xF) == 1 ? PenJoin::Bevel : (style >> 12 & 0xF) == 2 ? PenJoin::Miter : PenJoin::Round;
  return pen;
}

std::optional<LogicalBrush> brushOf(std::uint32_t style, std::uint32_t color, std::uint32_t hatch) {
  constexpr BrushStyle Hatches[] = {BrushStyle::Horizontal, BrushStyle::Vertical, BrushStyle::Falling,
                                    BrushStyle::Rising,     BrushStyle::Cross,    BrushStyle::SlantedCross};
  enum Style { Solid, None, Hatched };
  LogicalBrush brush{Brush::solid(Color::fromValue(color)), nullptr};
  if (style == None) {
    brush.brush.style = BrushStyle::None;
  } else if (style == Hatched) {
    // The remainder keeps the index within the six hatches: 7 gives Vertical.
    brush.brush.style = Hatches[hatch % std::size(Hatches)];
  } else if (style != Solid) {
    return std::nullopt;
  }
  return brush;
}

std::optional<RecordBitmap> readRecordBitmap(Bytes header, Bytes rows, std::uint32_t colorUse,
                                             const std::vector<Color>& palette) {
  static constexpr int PixelsInByte = 1000;  // of runs; a record of a few bytes could claim gigabytes again and again
  const std::optional<BitmapHeader> read = readBitmapHeader(header);
  if (!read || !canHold(rows.size(), PixelsInByte, read->size.width, read->size.height)) return std::nullopt;
  std::vector<Color> colors;
  constexpr std::uint32_t PaletteNumbers = 1;
  if (colorUse == PaletteNumbers) {
    ByteReader reader(header, read->colorsAt);
    // Each entry is a 16-bit number in the palette. A table cut short ends the loop with fewer
    // colors, and a number past the palette's end becomes black.
    for (std::size_t i = 0; i < read->colors && reader.left() >= 2; ++i) {
      const std::size_t number = reader.u16();
      colors.push_back(number < palette.size() ? palette[number] : Black);
    }
  } else {
    colors = readBitmapColors(header, *read);
  }
  std::optional<Image> image = readBitmapRows(*read, colors, rows);
  if (!image) return std::nullopt;
  return RecordBitmap{*read, std::move(*image)};
}

LogicalBrush patternBrush(Image picture, const MetafileCanvas& canvas, bool inTextColors) {
  constexpr int Side = 8;
  const auto shown = [&](int x, int y) {
    const Color color = picture.color(x, y);
    return !inTextColors ? color : color == Black ? canvas.now.textColor : canvas.now.backColor;
  };
  LogicalBrush brush;
  brush.brush.style = BrushStyle::Pattern;
  // The top left pixel sets the background. Both colors start equal, which marks that no second
  // one has been seen yet.
  brush.brush.color = brush.brush.background = shown(0, 0);
  bool two = picture.width() == Side && picture.height() == Side;
  for (int y = 0; y < Side && two; ++y) {
    for (int x = 0; x < Side && two; ++x) {
      const Color color = shown(x, y);
      if (color == brush.brush.background) continue;
      if (brush.brush.color == brush.brush.background) brush.brush.color = color;
      // A third color ends both loops and makes the picture a tile.
      two = color == brush.brush.color;
      // The leftmost pixel is the highest bit: x = 0 sets 0x80, x = 3 sets 0x10.
      brush.brush.pattern[std::size_t(y)] |= std::uint8_t(0x80 >> x);
    }
  }
  if (!two) {
    // Replaces whatever part of a pattern was already set. The color has to be read before the
    // picture is moved into the tile.
    brush.brush = Brush::solid(shown(0, 0));
    brush.tile = std::make_shared<const Image>(std::move(picture));
  }
  return brush;
}

}  // namespace fv
