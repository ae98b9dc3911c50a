// The pens, brushes and other things that records make and select by number, and how each kind of record is played.
#pragma once

#include <variant>

#include "platform/graphics/fonts/font_face.h"
#include "platform/graphics/metafiles/metafile_canvas.h"
#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/pixels/packed_bitmap.h"

namespace fv {

class MetafileObjects {
 public:
  using Object = std::variant<std::monostate, LogicalPen, LogicalBrush, LogicalFont, std::vector<Color>, Path>;

  explicit MetafileObjects(std::size_t count) : objects_(count) {}

  bool put(std::size_t number, Object object);
  bool putInFirstGap(Object object);
  bool remove(std::size_t number) { return put(number, {}); }
  bool select(std::size_t number, MetafileCanvas& canvas);
  bool selectStock(std::uint32_t number, MetafileCanvas& canvas);

  const LogicalBrush* brush(std::size_t number) const;
  const Path* region(std::size_t number) const;
  const std::vector<Color>& palette() const { return palette_; }

 private:
  std::vector<Object> objects_;
  std::vector<Color> palette_;  // the selected one
};

// The stored styles that both kinds share.
LogicalPen penOf(std::uint32_t style, double width, std::uint32_t color);
std::optional<LogicalBrush> brushOf(std::uint32_t style, std::uint32_t color, std::uint32_t hatch);

// All but the family's name, which follows.
template <class Number>
LogicalFont readFont(ByteReader& reader) {
  LogicalFont font;
  font.height = reader.get<Number>();
  font.width = reader.get<Number>();
  font.angle = reader.get<Number>() / 10.0;
  reader.skip(sizeof(Number));
  const int weight = reader.get<Number>();
  if (weight > 0 && weight <= 1000) font.weight = weight;
  font.italic = reader.u8() != 0;
  font.underline = reader.u8() != 0;
  font.strikeOut = reader.u8() != 0;
  font.symbol = reader.u8() == std::uint8_t(CharacterSet::Symbol);
  reader.skip(4);
  return font;
}

// A bitmap in a record; its colors may be numbers of the selected palette's.
struct RecordBitmap {
  BitmapHeader header;
  Image image;
};
std::optional<RecordBitmap> readRecordBitmap(Bytes header, Bytes rows, std::uint32_t colorUse,
                                             const std::vector<Color>& palette);
// A small bitmap to fill with. One of two colors becomes a pattern.
LogicalBrush patternBrush(Image picture, const MetafileCanvas& canvas, bool inTextColors);

// False when the record is unsound or asks for what is not drawn.
bool playEnhancedRecord(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record);
bool playWindowsRecord(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record);

}  // namespace fv
