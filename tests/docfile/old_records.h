// How versions 1 to 69 laid out the records that files are made of.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

enum class OldRecord {
  ObjectHeader,
  LineGeometry,
  LineStyle,
  ShapeGeometry,
  ShapeStyle,
  PictureGeometry,
  PictureStyle,
  OutlineGeometry,
  OutlineStyle,
  OutlinePoints,
  EmbeddedGeometry,
  EmbeddedStyle,
  TextGeometry,
  TextStyle,
  GroupGeometry,
  GroupStyle,
  ListHead,
  Layout,
  Note,
  FrameHead,
  Frame,
  FrameChain,
  FontHead,
  PrinterHead,
  PrinterFont,
  PrinterMetrics,
  Picture,
  PictureTail,
};

// What that version wrote for the bytes of a record of today. Places in the file are 0.
std::vector<std::uint8_t> oldRecord(OldRecord record, int version, Bytes today);

}  // namespace fv
