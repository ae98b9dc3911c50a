// Records of old files as the readers of compound files take them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

enum class FlatRecord {
  Document, PageTable, FrameHead, Frame, Chain, Colors, FontHead, PrinterHead, PrinterFont, PrinterMetrics, ListHead,
  Layout, Note, Header, Line, LineStyle, Shape, ShapeStyle, Picture, PictureStyle, Outline, OutlineStyle,
  OutlinePoints, Text, TextStyle, Embedded, EmbeddedStyle, Group, GroupStyle, PictureTable, PictureEntry, PictureTail
};
inline constexpr int LastFlatVersion = 69;
std::size_t flatSize(FlatRecord record, int version);  // 0: that version had none
// Of a Document below 60. Each block ends with the place of the next, or 0; the frame table follows the first.
inline constexpr std::size_t DocumentBlocks[] = {65, 16, 32};
// What names places in the file (Document, PageTable, ListHead, PictureTable, PictureEntry) comes as versions 60 to 69
// have it. A Document below 60 is its three blocks joined; a PageTable below 46 gets its arrays behind it; Colors from
// nothing are those that every publication has. `before`: for Text the header, for PictureStyle the Picture, both
// converted.
std::vector<std::uint8_t> convertRecord(FlatRecord record, int version, Bytes old, Bytes before = {});
// Document, PageTable, ListHead and PictureEntry as the readers take them, once those places were followed. What a
// Document or ListHead names at 0 counts as missing. A page table still needs its paper, a picture the lengths of its
// files.
std::vector<std::uint8_t> withoutPlaces(FlatRecord record, Bytes flat);

}  // namespace fv
