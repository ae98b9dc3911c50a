#include "docfile/streams/font_streams.h"

#include <algorithm>

#include "docfile/damage_report.h"
#include "docfile/records/element_names.h"
#include "docfile/records/publication_records.h"
#include "shared/storages.h"

namespace fv {

namespace {

// What the model does not hold of these tables.
struct KeptTables {
  KeptImage fontHead;
  KeptImage linkHead;
  std::vector<std::uint8_t> printerFonts;  // the whole stream
};
KeptTables& keptTables(Publication& publication) { return publication.parts.part<KeptTables>(); }

// Records up to the count, as far as they are there.
template <class Record, class Take>
void readRecords(ByteReader& from, std::size_t count, int version, Take take) {
  for (std::size_t i = 0; i < count; ++i) {
    Record record;
    if (!readRecord(from, record, version)) return DamageReport::note();
    take(std::move(record));
  }
}

}  // namespace

// ---- Fonts in use

void FontUse::add(std::uint16_t face) {
  if (face >= used_.size()) used_.resize(face + 1);
  used_[face] = true;
}

void FontUse::add(std::span<const std::uint16_t> pageFontList) {
  for (std::size_t i = 1; i < pageFontList.size(); ++i) add(pageFontList[i]);
}

std::vector<std::uint16_t> FontUse::CompactFontList() const {
  std::vector<std::uint16_t> list{0};
  for (std::size_t face = 0; face < used_.size(); ++face) {
    if (used_[face]) list.push_back(std::uint16_t(face));
  }
  list.front() = std::uint16_t(list.size() - 1);
  return list;
}

// ---- The font table

// None when a page has not told its fonts yet: any of them may be used there.
static std::optional<FontUse> useInPages(const PageTable& pages, FontUse use) {
  for (PageSlot slot : pages.order) {
    const std::vector<std::uint16_t>& list = pages.at(slot)->fontList;
    if (list.empty()) return std::nullopt;
    use.add(list);
  }
  return use;
}

FileError WriteFontTable(Storage& document, Publication& publication, const FontUse* use) {
  const FontTable& table = publication.parts.part<FontTable>();
  const std::optional<FontUse> used = use ? useInPages(publication.pages, *use) : std::nullopt;
  const auto isWritten = [&](const FontEntry& entry) { return !used || used->has(entry.faceNumber); };
  ByteWriter to;
  writeRecord(to, FontTableHead{std::uint16_t(std::ranges::count_if(table.entries, isWritten)), table.highestFaceNumber,
                                keptTables(publication).fontHead});
  for (const FontEntry& entry : table.entries) {
    if (isWritten(entry)) writeRecord(to, entry);
  }
  return writeElement(document, ElementId::FontTable, to.bytes);
}

static FileError readFonts(const Storage& document, FontTable& table, KeptImage& kept) {
  table = FontTable();
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(document, ElementId::FontTable, bytes);
  if (error != FileError::None) return error;
  ByteReader from(bytes);
  FontTableHead head;
  if (!readRecord(from, head)) return FileError::Damaged;
  const DamageReport report;
  readRecords<FontEntry>(from, head.fontCount, CurrentFileVersion,
                         [&](FontEntry entry) { table.entries.push_back(std::move(entry)); });
  table.highestFaceNumber = head.highestFaceNumber ? head.highestFaceNumber : head.fontCount;
  kept = head.image;
  return FileError::None;
}

FileError ReadFontTable(const Storage& document, Publication& publication) {
  return readFonts(document, publication.parts.part<FontTable>(), keptTables(publication).fontHead);
}

FileError ReadFontTable(const Storage& document, FontTable& table) {
  KeptImage kept;
  return readFonts(document, table, kept);
}

// ---- Fonts of printers

static std::vector<std::uint8_t> ownPrinterFonts() {
  constexpr std::size_t HeadSize = 58, CountAt = 36, EntrySize = 44;
  constexpr std::string_view Name = "TrueType";
  ByteWriter to;
  to.bytes.resize(HeadSize + EntrySize);
  to.set<std::uint16_t>(CountAt, 1);
  std::ranges::copy(Name, to.bytes.begin() + HeadSize);
  return std::move(to.bytes);
}

FileError WritePrinterFontTable(Storage& document, Publication& publication) {
  const std::vector<std::uint8_t>& kept = keptTables(publication).printerFonts;
  return writeElement(document, ElementId::EnumedPrinterTable, kept.empty() ? ownPrinterFonts() : kept);
}

FileError ReadPrinterFontTable(const Storage& document, Publication& publication) {
  return readElement(document, ElementId::EnumedPrinterTable, keptTables(publication).printerFonts);
}

// ---- Hyperlinks

FileError WriteUrlTable(Storage& document, Publication& publication, HyperlinkOwner owner) {
  const HyperlinkTable& table = publication.hyperlinks;
  const auto isWritten = [owner](const HyperlinkRecord& link) { return link.useMark == std::uint16_t(owner); };
  UrlTableHead head{0, keptTables(publication).linkHead};
  for (const auto& [id, link] : table) head.recordCount += isWritten(link);
  ByteWriter to;
  writeRecord(to, head);
  for (const auto& [id, link] : table) {
    if (isWritten(link)) writeRecord(to, link);
  }
  return writeElement(document, ElementId::UrlTable, to.bytes);
}

FileError ReadUrlTable(const Storage& document, const SourceFile& source, Publication& publication) {
  HyperlinkTable& table = publication.hyperlinks;
  table.clear();
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(document, ElementId::UrlTable, bytes);
  if (error != FileError::None) return error;
  ByteReader from(bytes);
  UrlTableHead head;
  if (!readRecord(from, head)) return FileError::Damaged;
  keptTables(publication).linkHead = head.image;
  const DamageReport report;
  constexpr std::uint16_t EndOfLink = 0xFFFF;  // in stories
  readRecords<HyperlinkRecord>(from, head.recordCount, source.version, [&](HyperlinkRecord link) {
    if (link.id != 0 && link.id != EndOfLink) table.emplace(link.id, std::move(link));
  });
  return FileError::None;
}

}  // namespace fv
