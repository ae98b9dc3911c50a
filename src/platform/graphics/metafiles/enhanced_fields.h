// The fields of a record of an enhanced metafile, in the forms that many records share.
#pragma once

#include "platform/graphics/metafiles/metafile_objects.h"

namespace fv {

class EnhancedFields {
 public:
  EnhancedFields(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record)
      : canvas_(canvas), objects_(objects), record_(record), in_(record, 8) {}

 protected:
  static constexpr std::size_t AfterBounds = 24;

  std::uint32_t at(std::size_t place) const { return ByteReader(record_, place).u32(); }

  PointF point() {
    const double x = in_.i32();
    return {x, double(in_.i32())};
  }
  PointF smallPoint() {
    const double x = in_.i16();
    return {x, double(in_.i16())};
  }
  RectF rect() {
    const PointF p = point(), q = point();
    return {p.x, p.y, q.x, q.y};
  }
  RectF place() {  // corner and size
    const PointF corner = point(), size = point();
    return {corner.x, corner.y, corner.x + size.x, corner.y + size.y};
  }
  // Four fields tell where header and rows lie and how long they are.
  std::optional<RecordBitmap> bitmapAt(std::size_t fields, std::size_t colorUse) const {
    const std::size_t header = at(fields), headerSize = at(fields + 4), rows = at(fields + 8), size = at(fields + 12);
    if (header > record_.size() || headerSize > record_.size() - header) return std::nullopt;
    if (rows > record_.size() || size > record_.size() - rows) return std::nullopt;
    return readRecordBitmap(record_.subspan(header, headerSize), record_.subspan(rows, size), at(colorUse),
                            objects_.palette());
  }

  MetafileCanvas& canvas_;
  MetafileObjects& objects_;
  Bytes record_;
  ByteReader in_;
};

// Records that bring pixels or change them. False for all others too.
bool playEnhancedBitmap(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record);

}  // namespace fv
