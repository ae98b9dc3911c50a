/*
 * Moves the pictures of an old file into streams that are named by the number of their entry.
 * convertPictures finds the table and calls EntryConversion for the entries that objects use. This
 * writes the embedded file, the display copy, the mask and the color map, and then a record that
 * tells their sizes. After a first error the conversion writes no more entries, and the closing
 * table is left out too.
 */
#include "docfile/flat/flat_pictures.h"

#include <array>

#include "docfile/flat/flat_bytes.h"
#include "docfile/flat/screen_bitmaps.h"
#include "docfile/records/element_names.h"
#include "model/picture_entries.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

namespace {

// ---- Records

struct Table {
  // 250 places of 4 bytes fill 1000 bytes from 1002 on, up to the display limit at 2002.
  std::array<std::uint32_t, 250> places{};  // of entries; 0: none
  std::uint16_t displayLimit = 0;           // the greatest size of copies for display
};
constexpr auto tableLayout = layout<Table>(2010, field(1002, &Table::places), field(2002, &Table::displayLimit));

// Where an old entry has its data; 0: nowhere.
struct Places {
  // Unlike the places in objects and page heads, these are used as they are, with no base added.
  std::uint32_t tail = 0;
  std::uint32_t embedded = 0;
  std::uint32_t display = 0;
  std::uint32_t mask = 0;
  std::uint32_t colorMap = 0;
};
constexpr auto placesLayout =
    layout<Places>(884, field(282, &Places::tail), field(270, &Places::embedded), field(834, &Places::display),
                   field(856, &Places::mask), field(864, &Places::colorMap));

// What compound files say of it, whose data has streams of its own.
struct Entry {
  std::uint16_t useCount = 0;
  std::uint16_t flags = 0;
  PictureTypeCode type = PictureTypeCode::None;
  std::int16_t embeddedFile = -1;
  std::uint32_t embeddedSize = 0;
  std::uint32_t displaySize = 0;
  std::uint32_t maskSize = 0;
  std::uint32_t colorMapSize = 0;

  bool isOfClipboard() const {
    return type == PictureTypeCode::ClipboardBitmap || type == PictureTypeCode::ClipboardMetafile;
  }
};
constexpr auto entryLayout =
    layout<Entry>(2166, field(0, &Entry::useCount), field(2, &Entry::flags), field(524, &Entry::type),
                  field(526, &Entry::embeddedFile), field(528, &Entry::embeddedSize), field(2120, &Entry::displaySize),
                  field(2142, &Entry::maskSize), field(2146, &Entry::colorMapSize));

// ---- Data

// Bitmaps for display told their size themselves at first.
Bytes takeDisplayCopy(FlatBytes& file, std::uint32_t place) {
  constexpr int FirstWithLength = 51;
  constexpr std::size_t SizeAt = 2, HeadSize = 14;
  if (file.version() >= FirstWithLength) return file.takeCounted(place);
  // The size at byte 2 of the head covers the head as well, as in a BMP file, so the second take
  // starts at the same place as the first.
  return file.take(place, ByteReader(file.take(place, HeadSize), SizeAt).u32());
}

// As it came, whatever its format: readers go by what a file holds.
Bytes takeEmbedded(FlatBytes& file, std::uint64_t place, const Entry& entry) {
  constexpr int FirstWithLength = 52;
  // Clipboard data of these versions has no length in front, so the entry alone tells its size.
  if (entry.isOfClipboard() && file.version() < FirstWithLength) return file.take(place, entry.embeddedSize);
  // Otherwise 4 bytes of length stand in front. With a size of 500 in the entry and the data's
  // place at 3000, bytes 3004 to 3503 are taken; without a size the length in the file decides.
  return entry.embeddedSize ? file.take(place + 4, entry.embeddedSize) : file.takeCounted(place);
}

// ---- Entries

class EntryConversion {
 public:
  EntryConversion(FlatBytes& file, Storage& resources) : file_(file), resources_(resources) {}
  // False: the file doesn't have it.
  bool convert(std::uint32_t place, int index, int uses);
  FileError error() const { return error_; }

 private:
  std::uint32_t write(Storage& storage, ElementId storageId, ElementId id, int index, Bytes bytes);

  FlatBytes& file_;
  Storage& resources_;
  // Both are opened by the first write that needs them, so a file without such data gets no empty
  // storage.
  Storage entries_, embeddedFiles_;
  FileError error_ = FileError::None;
};

// Its length; 0 when there is nothing to write.
std::uint32_t EntryConversion::write(Storage& storage, ElementId storageId, ElementId id, int index, Bytes bytes) {
  // Once an error is kept, later calls do nothing, which lets convert run through without checking
  // each step.
  if (bytes.empty() || error_ != FileError::None) return 0;
  if (!storage) error_ = CreateSubStorage(resources_, GetElementName(storageId), StorageModeCode::MakeOrOpen, storage);
  if (error_ == FileError::None) error_ = writeElement(storage, id, bytes, index);
  return std::uint32_t(bytes.size());
}

// Writes the data first and the record last, because the record holds the lengths that the writes
// return. An entry that the file lacks is still written, from a default record, and the result
// then tells the caller to note the damage.
bool EntryConversion::convert(std::uint32_t place, int index, int uses) {
  std::vector<std::uint8_t> old = place ? file_.record(FlatRecord::PictureEntry, place) : std::vector<std::uint8_t>();
  const bool isThere = !old.empty();
  if (!isThere) old = convertRecord(FlatRecord::PictureEntry, file_.version(), {});
  Places places;
  placesLayout.read(old, places);
  std::vector<std::uint8_t> record = withoutPlaces(FlatRecord::PictureEntry, old);
  Entry entry;
  entryLayout.read(record, entry);
  // The uses counted on the pages replace the number in the old record.
  entry.useCount = std::uint16_t(uses);
  // Its frame stays on the page, for another picture.
  if (!isThere) entry.type = PictureTypeCode::ClipboardBitmap, entry.flags = PictureEntry::Embedded;

  // What is displayed may be the picture itself.
  constexpr std::uint16_t ServesItself = PictureEntry::Embedded | PictureEntry::DisplayFilesCurrent;
  // The display copy is the picture when both flags are set and no embedded data has a place. It
  // is then stored as the embedded file and not a second time as a display copy.
  const bool servesItself = !entry.isOfClipboard() && (entry.flags & ServesItself) == ServesItself && !places.embedded;
  const auto writeData = [&](ElementId id, Bytes bytes) {
    return write(entries_, ElementId::ResourceEntries, id, index, bytes);
  };
  const Bytes display = places.display ? takeDisplayCopy(file_, places.display) : Bytes();
  Bytes embedded = servesItself ? display : places.embedded ? takeEmbedded(file_, places.embedded, entry) : Bytes();
  // Owns the bytes that embedded points to after the conversion below, so it must live until they
  // are written.
  std::vector<std::uint8_t> bitmap;
  constexpr int FirstWithFileHead = 5;
  // Clipboard pictures of versions 1 to 4 are bare screen bitmaps and are made into a bitmap file.
  // One that can't be converted leaves no data and is noted.
  if (file_.version() < FirstWithFileHead && entry.isOfClipboard() && !embedded.empty()) {
    embedded = bitmap = fileOfScreenBitmap(embedded);
    if (embedded.empty()) file_.noteDamage();
  }
  entry.embeddedSize = write(embeddedFiles_, ElementId::EmbeddedFiles, ElementId::EmbeddedFile, index, embedded);
  if (entry.embeddedSize > 0) {
    // The embedded file has the same number as its entry. The flag is set here because data may be
    // there even where the old record didn't say so.
    entry.embeddedFile = std::int16_t(index);
    entry.flags |= PictureEntry::Embedded;
  }
  if (!servesItself) entry.displaySize = writeData(ElementId::DibFile, display);
  if (places.mask) entry.maskSize = writeData(ElementId::DibMask, file_.takeCounted(places.mask));
  if (places.colorMap) entry.colorMapSize = writeData(ElementId::ClrMapTable, file_.takeCounted(places.colorMap));

  entryLayout.patch(record, entry);
  std::vector<std::uint8_t> tail;
  if (places.tail) tail = file_.record(FlatRecord::PictureTail, places.tail);
  // The record ends with a tail of full size in any case: a missing or shorter one is filled up
  // with zeros.
  tail.resize(flatSize(FlatRecord::PictureTail, LastFlatVersion));
  record.insert(record.end(), tail.begin(), tail.end());
  writeData(ElementId::ResourceEntry, record);
  return isThere;
}

// Lists of earlier versions stand in front of the table.
std::uint64_t behindOldLists(FlatBytes& file, std::uint64_t place) {
  // From 60 on nothing stands in front. Versions 48 to 59 have 186 bytes there, 28 to 47 have 172,
  // and 25 to 27 none. Before 25 a count in 2 bytes leads the list: in version 6 three items take
  // 2 + 3 * 102 = 308 bytes.
  const int version = file.version();
  if (version >= 60) return place;
  if (version >= 25) return place + (version >= 48 ? 186 : version >= 28 ? 172 : 0);
  const std::uint64_t count = ByteReader(file.take(place, 2)).u16(), size = version < 7 ? 102 : 182;
  return place + 2 + count * size;
}

}  // namespace

// The index in uses is the number of the entry, and entries without uses are not copied but keep
// their position in the new table.
FileError convertPictures(FlatBytes& file, std::uint32_t place, std::span<const int> uses, Storage& resources) {
  Table table;
  if (!tableLayout.read(file.record(FlatRecord::PictureTable, behindOldLists(file, place)), table)) file.noteDamage();
  EntryConversion entries(file, resources);
  ByteWriter to;
  // The head has 14 bytes: the count in 2, four zeros, the limit in 2 and zeros for the rest. For
  // each entry 4 bytes follow that tell whether it is there: uses of 2, 0, 1 give 1, 0, 1 and 26
  // bytes in all.
  to.u16(std::uint16_t(uses.size()));
  to.u32(0);
  to.u16(table.displayLimit);
  to.bytes.resize(14);
  for (std::size_t i = 0; i < uses.size(); ++i) {
    // Objects may name numbers beyond the 250 of the table. These count as entries without a
    // place.
    const std::uint32_t at = i < table.places.size() ? table.places[i] : 0;
    if (uses[i] > 0 && !entries.convert(at, int(i), uses[i])) file.noteDamage();
    to.u32(uses[i] > 0);
  }
  return entries.error() == FileError::None ? writeElement(resources, ElementId::ResourceTable, to.bytes)
                                            : entries.error();
}

}  // namespace fv
