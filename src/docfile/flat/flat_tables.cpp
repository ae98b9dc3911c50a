#include "docfile/flat/flat_tables.h"

#include <algorithm>
#include <array>

#include "docfile/flat/flat_bytes.h"
#include "docfile/records/publication_records.h"
#include "platform/files/code_page.h"
#include "shared/record_layout.h"

namespace fv {

static void append(std::vector<std::uint8_t>& to, Bytes bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

// ---- The publication's own record

static constexpr std::size_t DocumentSize = 54;
static constexpr auto placesLayout = layout<FlatDocument>(
    88, field(6, &FlatDocument::pages), field(24, &FlatDocument::sharedObjects), field(32, &FlatDocument::pictures),
    field(52, &FlatDocument::colors), field(60, &FlatDocument::fonts), field(68, &FlatDocument::printerFonts));

// Before version 60 it stood in three blocks, the first two of which name the place of the next one.
static std::vector<std::uint8_t> readBlocks(FlatBytes& file, std::uint64_t place) {
  struct Block {
    std::size_t size, nextAt;
  };
  static constexpr Block First{65, 61}, Second{16, 12}, Third{32, 0};
  std::vector<std::uint8_t> blocks;
  for (const Block& block : {First, Second, Third}) {
    const Bytes bytes = place ? file.take(place, block.size) : Bytes();
    if (bytes.empty() && blocks.empty()) return {};
    place = ByteReader(bytes, bytes.empty() ? 0 : block.nextAt).u32();
    append(blocks, bytes);
    blocks.resize(blocks.size() + block.size - bytes.size());
  }
  return convertRecord(FlatRecord::Document, file.version(), blocks);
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
  if (document.colors >= NameSize) document.face = stored::loadText(file.take(document.colors - NameSize, NameSize));
  ByteWriter record;
  record.u16(std::uint16_t(PublicationKind::Defaults));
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
  if (!placesLayout.read(record, document)) return std::nullopt;
  document.record = withoutPlaces(FlatRecord::Document, record);
  document.frames = place + (isEarly ? FirstBlock : placesLayout.size);
  document.objectBase = behindHead;
  return document;
}

// ---- Frames

// Since version 60 chains have small letters in their names.
static void lowerName(std::vector<std::uint8_t>& chain) {
  constexpr std::size_t NameSize = 260;
  for (std::size_t i = 0; i < std::min(NameSize, chain.size()); ++i) chain[i] = lowerCase(chain[i]);
}

std::vector<std::uint8_t> flatFrameTable(FlatBytes& file, std::uint64_t place) {
  const int version = file.version();
  std::vector<std::uint8_t> table;
  FrameTableHead head;
  if (flatSize(FlatRecord::FrameHead, version) > 0) table = file.record(FlatRecord::FrameHead, place);
  ByteReader from(table);
  if (!readRecord(from, head)) return {};
  place += flatSize(FlatRecord::FrameHead, version);
  const auto take = [&](FlatRecord kind, int count) {
    std::vector<std::uint8_t> record;
    for (int i = 0; i < count; ++i, place += flatSize(kind, version)) {
      record = file.record(kind, place);
      if (record.empty()) break;
      if (kind == FlatRecord::Chain) lowerName(record);
      append(table, record);
    }
  };
  take(FlatRecord::Frame, head.recordCount);
  take(FlatRecord::Chain, head.masterCount);
  return table;
}

// ---- Fonts

std::vector<std::uint8_t> flatFontTable(FlatBytes& file, std::uint64_t place) {
  constexpr std::size_t EntrySize = 48;
  std::vector<std::uint8_t> table;
  if (place != 0) table = file.record(FlatRecord::FontHead, place);
  const std::size_t count = ByteReader(table).u16();
  if (!table.empty())
    append(table, file.takeSome(place + flatSize(FlatRecord::FontHead, file.version()), count * EntrySize));
  return table;
}

namespace {

struct PrinterFontHead {
  std::array<std::uint32_t, 3> blockSizes{};
  std::uint16_t fontCount = 0;
};
constexpr auto printerHeadLayout =
    layout<PrinterFontHead>(58,
                            reached<std::uint32_t>(
                                16, [](auto& head) -> auto& { return head.blockSizes[0]; }),
                            reached<std::uint32_t>(
                                24, [](auto& head) -> auto& { return head.blockSizes[1]; }),
                            reached<std::uint32_t>(
                                32, [](auto& head) -> auto& { return head.blockSizes[2]; }),
                            field(36, &PrinterFontHead::fontCount));
constexpr std::size_t MetricsCountAt = 36;  // in a printer's font

}  // namespace

std::vector<std::uint8_t> flatPrinterFonts(FlatBytes& file, std::uint64_t place) {
  std::vector<std::uint8_t> table;
  if (place != 0) table = file.record(FlatRecord::PrinterHead, place);
  PrinterFontHead head;
  if (!printerHeadLayout.read(table, head)) return {};
  place += flatSize(FlatRecord::PrinterHead, file.version());
  bool isWhole = true;
  const auto takeRecord = [&](FlatRecord kind) {
    const std::vector<std::uint8_t> record = isWhole ? file.record(kind, place) : std::vector<std::uint8_t>();
    place += flatSize(kind, file.version());
    isWhole &= !record.empty();
    append(table, record);
    return record;
  };
  for (const std::uint32_t size : head.blockSizes) {
    const Bytes block = file.take(place, size);
    isWhole &= block.size() == size;
    place += size;
    append(table, block);
  }
  std::uint64_t metrics = 0;
  for (int i = 0; i < head.fontCount && isWhole; ++i)
    metrics += ByteReader(takeRecord(FlatRecord::PrinterFont), MetricsCountAt).u32();
  for (std::uint64_t i = 0; i < metrics && isWhole; ++i) takeRecord(FlatRecord::PrinterMetrics);
  return isWhole ? table : std::vector<std::uint8_t>();
}

}  // namespace fv
