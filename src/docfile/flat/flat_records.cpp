/*
 * Brings a record of an old version into the shape the readers take, in three steps: convertRecord
 * fills the bytes up to the length of their version, runRows moves field by field as the tables of
 * old_layouts.cpp say, and mend corrects numbers whose meaning has changed. The order matters,
 * since mend looks for its fields at their new offsets. Page tables below 46 and colors made from
 * nothing return before these steps. withoutPlaces is a second pass with rows of its own, over
 * records that already have the newest flat shape.
 */
#include "docfile/flat/flat_records.h"

#include <algorithm>
#include <span>
#include <string>
#include <utility>

#include "docfile/flat/old_layouts.h"
#include "docfile/records/publication_records.h"
#include "docfile/records/story_upgrade.h"
#include "model/objects/object_flags.h"
#include "model/pages/layout_records.h"
#include "model/picture_entries.h"
#include "shared/paths.h"
#include "shared/record_layout.h"

namespace fv {

namespace {

using Data = std::vector<std::uint8_t>;
using stored::loadNumber;
using stored::storeNumber;

// A number that reaches over the end reads as 0, so short and empty records may be asked.
// mendPictureStyle relies on this when no Picture was passed.
template <class Number = std::uint16_t>
Number numberAt(Bytes record, std::size_t at) {
  return at + sizeof(Number) <= record.size() ? loadNumber<Number>(record.data() + at) : Number();
}

// ---- Fields that only moved

void run(const Move& move, const std::uint8_t* from, std::uint8_t* to) {
  switch (move.kind) {
    case Move::Bytes:
      std::copy_n(from, move.count, to);
      break;
    // Stops at the first zero, so leftovers behind the end of a name are not carried over. The
    // target was made of zeros and keeps them there.
    case Move::Text:
      std::copy(from, std::find(from, from + move.count, 0), to);
      break;
    // The sign is carried into the upper half: 0xFFFF becomes -1 here, but 65535 in the case
    // below.
    case Move::Signed:
      for (int i = 0; i < move.count; ++i)
        storeNumber<std::int32_t>(to + 4 * i, loadNumber<std::int16_t>(from + 2 * i));
      break;
    case Move::Unsigned:
      for (int i = 0; i < move.count; ++i)
        storeNumber<std::uint32_t>(to + 4 * i, loadNumber<std::uint16_t>(from + 2 * i));
      break;
    // Takes nothing from the old record. The low byte goes first, so -300 over four bytes becomes
    // D4 FE FF FF.
    case Move::Value:
      for (int i = 0; i < move.count; ++i) to[i] = std::uint8_t(move.value >> 8 * i);
      break;
    case Move::Presence:
      to[0] = loadNumber<std::uint32_t>(from) != 0;
      break;
  }
}

// What a row reaches behind a shorter record counts as zeros. False when there is no row.
bool runRows(std::span<const MoveRow> rows, FlatRecord record, int version, Data from, Data& to) {
  bool found = false;
  for (const MoveRow& row : rows) {
    if (row.record != record || version < row.first || version > row.last) continue;
    found = true;
    // A row may serve versions whose records are shorter than that of its last one. Text of
    // version 20 has 52 bytes, but the row for 1 to 59 reads 48 to 53, so the copy first grows to
    // the 64 bytes of version 59.
    from.resize(std::max(from.size(), flatSize(record, row.last)));
    for (const Move& move : row.moves) {
      for (int time = 0; time < move.times; ++time)
        run(move, from.data() + move.from + time * move.fromStep, to.data() + move.to + time * move.toStep);
    }
  }
  return found;
}

// ---- Records that had another shape

// A block with room for 300 pages became a head with arrays: next slots, places, something unused, flags.
Data pagesWithArrays(Bytes old) {
  constexpr std::size_t LinksAt = 10, PlacesAt = 610, HeadSize = 56;
  constexpr std::uint16_t FlagsOfOldPages = 8;
  // (610 - 10) / 2 gives the 300 slots. Only slots without a place at the end are dropped; empty
  // ones in between stay, so the others keep their numbers.
  std::size_t slots = (PlacesAt - LinksAt) / 2;
  while (slots > 0 && numberAt<std::uint32_t>(old, PlacesAt + 4 * (slots - 1)) == 0) --slots;
  ByteWriter to;
  for (std::size_t at : {0, 4, 6}) to.u16(numberAt(old, at));  // count, first number, first slot
  to.u16(std::uint16_t(slots));
  // With 3 slots the arrays begin at 56, 62, 74 and 86, and the result has 92 bytes.
  to.bytes.resize(HeadSize);
  for (std::size_t i = 0; i < slots; ++i) to.u16(numberAt(old, LinksAt + 2 * i));
  for (std::size_t i = 0; i < slots; ++i) to.u32(numberAt<std::uint32_t>(old, PlacesAt + 4 * i));
  to.bytes.resize(to.bytes.size() + 4 * slots);
  for (std::size_t i = 0; i < slots; ++i) to.u16(FlagsOfOldPages);
  return std::move(to.bytes);
}

// Old layouts had room for fewer ruler guides, as many across as down.
Data withAllGuides(Data layout) {
  constexpr std::size_t Size = 852, GuidesAt = 204, Guides = 50;
  if (layout.size() >= Size) return layout;
  // A missing guide lacks two bytes across and two down. A layout of 692 bytes lacks 160 / 4 = 40
  // and has 10; one of 812 lacks 10 and has 40.
  const std::size_t missing = (Size - layout.size()) / 4, there = Guides - missing;
  Data unused(2 * missing);
  for (std::size_t i = 0; i < missing; ++i) storeNumber(&unused[2 * i], std::int16_t(GuideUnused));
  // The first insertion brings the guides across up to 50. Only then do those down begin 100 bytes
  // behind GuidesAt, which the second offset counts on.
  for (std::size_t end : {there, Guides + there})
    layout.insert(layout.begin() + std::ptrdiff_t(GuidesAt + 2 * end), unused.begin(), unused.end());
  return layout;
}

// ---- Colors

constexpr std::size_t ColorsAt = 2, ColorSize = 42;

std::ptrdiff_t placeOfColor(int entry) { return std::ptrdiff_t(ColorsAt + ColorSize * std::size_t(entry)); }

// Versions 32 to 43 had one more, which takes a free entry.
void leaveOneColorOut(Data& table) {
  const auto last = table.begin() + placeOfColor(ColorTable::Size - 1);
  // An entry is free when its first byte is 0. If the last one is empty itself, nothing is copied;
  // if no entry is free, its color is dropped. The erasure then brings the table back to its final
  // length.
  for (int entry = ColorTable::WebText; *last != 0 && entry < ColorTable::Size - 1; ++entry) {
    const auto free = table.begin() + placeOfColor(entry);
    if (*free != 0) continue;
    std::copy_n(last, ColorSize, free);
    break;
  }
  table.erase(last, last + ColorSize);
}

// As it was before the color of Web texts had an entry.
Data firstColors() {
  ByteWriter to;
  writeRecord(to, ColorTable());
  const auto webText = to.bytes.begin() + placeOfColor(ColorTable::WebText);
  to.bytes.erase(webText, webText + ColorSize);
  return std::move(to.bytes);
}

// ---- Numbers that had another meaning, by their present places

struct Place {
  FlatRecord record;
  std::size_t at;
};
constexpr Place Patterns[] = {{FlatRecord::LineStyle, 12},
                              {FlatRecord::ShapeStyle, 14},
                              {FlatRecord::ShapeStyle, 22},
                              {FlatRecord::TextStyle, 50}};
constexpr Place Rotations[] = {{FlatRecord::LineStyle, 24},
                               {FlatRecord::ShapeStyle, 86},
                               {FlatRecord::PictureStyle, 12},
                               {FlatRecord::Outline, 24},
                               {FlatRecord::EmbeddedStyle, 22}};

// A record may stand in a list more than once, as ShapeStyle does among the patterns. Numbers are
// read without a sign, so a rotation of 3599 tenths becomes 35990, which still fits 16 bits.
template <class Change>
void changeWords(std::span<const Place> places, FlatRecord record, Data& data, Change change) {
  for (const Place& place : places) {
    if (place.record == record) storeNumber(&data[place.at], std::uint16_t(change(numberAt(data, place.at))));
  }
}

void mendPictureStyle(int version, Bytes picture, Data& style) {
  constexpr std::size_t ColorAt = 8, BorderAt = 38, PlacementAt = 90;
  // The placement comes from the converted Picture, so that has to be converted before its style
  // and passed along.
  const bool ownColors = numberAt<std::uint8_t>(picture, PlacementAt) == 1 || numberAt<ColorValue>(style, ColorAt) == 0;
  if (version < 36 && ownColors) storeNumber(&style[ColorAt], OwnColors);
  storeNumber(&style[BorderAt], std::clamp<std::int16_t>(numberAt<std::int16_t>(style, BorderAt), 0, 20));
}

void mendTextStyle(int version, Data& style) {
  constexpr std::size_t FlagsAt = 68;
  // The rows fill 68 only from version 38 on, so this concerns 38 and 39; older styles have 0
  // there already.
  if (version < 40 && numberAt(style, FlagsAt) >= 256) storeNumber(&style[FlagsAt], std::uint16_t(0));
}

// Its format was told by its kind or by its name.
std::string oldFormat(PictureTypeCode kind, Bytes name) {
  if (kind == PictureTypeCode::ClipboardBitmap) return "bmp";
  if (kind == PictureTypeCode::ClipboardMetafile) return "wmf";
  return GetFileExtension(stored::loadPath(name));
}

void mendPictureEntry(int version, Data& entry) {
  constexpr std::size_t PathAt = 4, KindAt = 264, FormatAt = 806, FormatSize = 4, BoxAt = 810;
  auto kind = PictureTypeCode(numberAt(entry, KindAt));
  // Entries before 41 have no field for the format, and the rows leave 806 empty for them.
  if (version < 41) {
    const std::string format = oldFormat(kind, Bytes(entry).subspan(PathAt, KindAt - PathAt));
    stored::storeText(std::span(entry).subspan(FormatAt, FormatSize), format);
  }
  if (version < 60) {
    const Rect box = stored::Form<Rect>::load(&entry[BoxAt]);
    const bool empty = box == Rect{} || box == Rect{0, 0, 1, 1} || box.right < box.left || box.bottom < box.top;
    if (empty) stored::Form<Rect>::store(&entry[BoxAt], {0, 0, 10, 10});
    const bool metafile = kind == PictureTypeCode::WindowsMetafile || kind == PictureTypeCode::PlaceableMetafile;
    if (metafile) kind = PictureTypeCode::EnhancedMetafile;
  }
  // Readers go by what a file holds.
  PictureEntry named;
  // The path is a filler, the same for each entry, so the answer of hasSource turns on the kind
  // alone.
  named.path = "x";
  named.pictureType = kind;
  if (!hasSource(named)) kind = PictureTypeCode::BmpFile;
  storeNumber(&entry[KindAt], std::uint16_t(kind));
}

void mend(FlatRecord record, int version, Bytes before, Data& data) {
  if (version < 26) changeWords(Patterns, record, data, patternOf);
  if (version < 49) changeWords(Rotations, record, data, [](int tenths) { return tenths * 10; });
  constexpr std::size_t BoundsAt = 49, BoundsSize = 16;
  switch (record) {
    case FlatRecord::Colors:
      if (version < 44) leaveOneColorOut(data);
      break;
    case FlatRecord::Text:
      // The rows fill 52 to 83 only from version 31 on. Older texts get the 16 bytes at 49 of the
      // converted header twice, or keep zeros when no whole header came along.
      if (version > 30 || before.size() < BoundsAt + BoundsSize) break;
      for (std::size_t at : {52, 68})
        std::copy_n(before.begin() + BoundsAt, BoundsSize, data.begin() + std::ptrdiff_t(at));
      break;
    case FlatRecord::PictureStyle:
      if (version < 60) mendPictureStyle(version, before, data);
      break;
    case FlatRecord::TextStyle:
      mendTextStyle(version, data);
      break;
    case FlatRecord::PictureEntry:
      mendPictureEntry(version, data);
      break;
    default:
      break;
  }
}

}  // namespace

std::vector<std::uint8_t> convertRecord(FlatRecord record, int version, Bytes old, Bytes before) {
  if (record == FlatRecord::PageTable && version < 46) return pagesWithArrays(old);
  if (record == FlatRecord::Colors && old.empty()) return firstColors();
  Data from(old.begin(), old.end());
  from.resize(flatSize(record, version));
  if (record == FlatRecord::Layout) from = withAllGuides(std::move(from));
  // The rows for 32 to 43 write 61 colors, one more than the finished table holds, so they need
  // room that leaveOneColorOut takes away again.
  const bool oneColorMore = record == FlatRecord::Colors && version < 44;
  Data data(flatSize(record, LastFlatVersion) + (oneColorMore ? ColorSize : 0));
  // Without a row the fields have not moved: the bytes are taken as they stand and filled up with
  // zeros.
  if (!runRows(oldLayouts(), record, version, from, data)) {
    from.resize(data.size());
    data = std::move(from);
  }
  mend(record, version, before, data);
  return data;
}

std::vector<std::uint8_t> withoutPlaces(FlatRecord record, Bytes flat) {
  // Bytes that no row writes stay 0. A record without rows of this kind gives an empty result.
  Data data(sizeWithoutPlaces(record));
  runRows(layoutsWithoutPlaces(), record, LastFlatVersion, {flat.begin(), flat.end()}, data);
  return data;
}

}  // namespace fv
