/*
 * Finds the publication's own record and gathers the tables of an old file into streams.
 * readFlatDocument yields the places of the other tables, and each table function takes one such
 * place. A FlatRun collects the records one after the other, and counts read from the head that
 * was taken first tell how many follow. Frames and fonts are returned as far as they went, printer
 * fonts only when they are whole.
 */
#include "docfile/flat/flat_tables.h"

#include <utility>

#include "docfile/flat/flat_bytes.h"
#include "docfile/records/publication_records.h"
#include "platform/files/code_page.h"
#include "shared/record_layout.h"

namespace fv {

// ---- The publication's own record

static constexpr std::size_t DocumentSize = 54;
// Offsets in the 88 bytes that a Document has from version 60 on; older ones get this form in
// readBlocks. The rows in old_layouts.cpp that turn places into marks of presence read the same
// offsets, so both must agree.
static constexpr auto placesLayout = layout<FlatDocument>(
    88, field(6, &FlatDocument::pages), field(24, &FlatDocument::sharedObjects), field(32, &FlatDocument::pictures),
    field(52, &FlatDocument::colors), field(60, &FlatDocument::fonts), field(68, &FlatDocument::printerFonts));

// Before version 60 it stood in three blocks, the first two of which name the place of the next one.
static std::vector<std::uint8_t> readBlocks(FlatBytes& file, std::uint64_t place) {
  struct Block {
    std::size_t size, nextAt;
  };
  // The next place fills the last four bytes of a block: 65 - 4 = 61 and 16 - 4 = 12. What is read
  // at 0 of the third is not used, as the loop ends there.
  static constexpr Block First{65, 61}, Second{16, 12}, Third{32, 0};
  ByteWriter blocks;
  for (const Block& block : {First, Second, Third}) {
    const Bytes bytes = place ? file.take(place, block.size) : Bytes();
    // Without the first block there is no document. A later one that is missing sets the place to
    // 0, so those behind it count as missing too.
    if (bytes.empty() && blocks.bytes.empty()) return {};
    place = bytes.empty() ? 0 : ByteReader(bytes, block.nextAt).u32();
    blocks.append(bytes);
    // Missing bytes become zeros, which keeps the second block at 65 and the third at 81, where
    // the rows look for them.
    blocks.bytes.resize(blocks.bytes.size() + block.size - bytes.size());
  }
  return convertRecord(FlatRecord::Document, file.version(), blocks.bytes);
}

// Defaults files had no such record at first: two places, and the name of a face in front of the colors.
static std::optional<FlatDocument> readOldDefaults(FlatBytes& file, std::uint64_t place) {
  constexpr std::size_t NameSize = 32;
  const Bytes places = file.take(place, 8);
  if (places.empty()) return std::nullopt;
  ByteReader from(places);
  FlatDocument document;
  document.sharedObjects = from.u32();
  document.colors = from.u32();
  document.objectBase = place + places.size();
  // The name ends where the colors begin. A place below 32 leaves no room for it, and the face
  // stays empty.
  if (document.colors >= NameSize) document.face = stored::loadText(file.take(document.colors - NameSize, NameSize));
  ByteWriter record;
  record.u16(std::uint16_t(PublicationKind::Defaults));
  // The same 54 bytes that withoutPlaces gives for a Document; all behind the kind is 0.
  record.bytes.resize(DocumentSize);
  document.record = std::move(record.bytes);
  return document;
}

std::optional<FlatDocument> readFlatDocument(FlatBytes& file, const FileInfoHeader& header) {
  constexpr int FirstInOneBlock = 60, LastDefaultsWithout = 61;
  constexpr std::size_t LongHead = 512, FirstBlock = 65;
  const bool isEarly = file.version() < FirstInOneBlock;
  const std::uint64_t behindHead = isEarly ? LongHead : fileInfoHeaderLayout.size;
  if (header.kind == FileKind::Defaults && file.version() <= LastDefaultsWithout)
    return readOldDefaults(file, behindHead);
  const std::uint64_t place = header.documentOffset ? header.documentOffset : behindHead;
  const std::vector<std::uint8_t> record = isEarly ? readBlocks(file, place) : file.record(FlatRecord::Document, place);
  FlatDocument document;
  // The places have to be read before withoutPlaces, which leaves only a mark of one byte for
  // each.
  if (!placesLayout.read(record, document)) return std::nullopt;
  document.record = withoutPlaces(FlatRecord::Document, record);
  document.frames = place + (isEarly ? FirstBlock : placesLayout.size);
  // Counted from behind the head even when the head puts the document elsewhere.
  document.objectBase = behindHead;
  return document;
}

// ---- Frames

std::vector<std::uint8_t> flatFrameTable(FlatBytes& file, std::uint64_t place) {
  constexpr std::size_t NameSize = 260;
  FlatRun table(file, place);
  table.take(FlatRecord::FrameHead);
  FrameTableHead head;
  ByteReader from(table.stream);
  if (!readRecord(from, head)) return {};
  for (int i = 0; i < head.recordCount; ++i) {
    if (!table.take(FlatRecord::Frame)) break;
  }
  for (int i = 0; i < head.masterCount && table.take(FlatRecord::Chain); ++i) {
    // Chains have small letters in their names since.
    for (std::uint8_t& letter : table.last().first(NameSize)) letter = lowerCase(letter);
  }
  return std::move(table.stream);
}

// ---- Fonts

std::vector<std::uint8_t> flatFontTable(FlatBytes& file, std::uint64_t place) {
  constexpr std::size_t EntrySize = 48;
  FlatRun table(file, place);
  // The first two bytes of the head count the entries, so 5 fonts take 240 bytes, which are copied
  // unchanged.
  if (table.take(FlatRecord::FontHead)) table.takeBytes(ByteReader(table.stream).u16() * EntrySize);
  return std::move(table.stream);
}

namespace {

struct PrinterFontHead {
  std::uint32_t blockSize1 = 0;
  std::uint32_t blockSize2 = 0;
  std::uint32_t blockSize3 = 0;
  std::uint16_t fontCount = 0;
};
constexpr auto printerHeadLayout =
    layout<PrinterFontHead>(58, field(16, &PrinterFontHead::blockSize1), field(24, &PrinterFontHead::blockSize2),
                            field(32, &PrinterFontHead::blockSize3), field(36, &PrinterFontHead::fontCount));
constexpr std::size_t MetricsCountAt = 36;  // in a printer's font

}  // namespace

std::vector<std::uint8_t> flatPrinterFonts(FlatBytes& file, std::uint64_t place) {
  FlatRun table(file, place);
  PrinterFontHead head;
  if (!table.take(FlatRecord::PrinterHead) || !printerHeadLayout.read(table.stream, head)) return {};
  for (const std::uint32_t size : {head.blockSize1, head.blockSize2, head.blockSize3}) table.takeBytes(size);
  // The metrics of all fonts stand together behind the last font, so their counts are added up
  // first. A take that fails ends either loop, and isWhole then decides whether anything is
  // returned.
  std::uint64_t metrics = 0;
  for (int i = 0; i < head.fontCount && table.take(FlatRecord::PrinterFont); ++i)
    metrics += ByteReader(table.last(), MetricsCountAt).u32();
  while (metrics > 0 && table.take(FlatRecord::PrinterMetrics)) --metrics;
  return table.isWhole() ? std::move(table.stream) : std::vector<std::uint8_t>();
}

}  // namespace fv
