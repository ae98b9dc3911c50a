// The stored form of a publication's head and tables, and the streams that hold nothing else.
#pragma once

#include <functional>

#include "docfile/records/record_upgrades.h"
#include "model/publication.h"
#include "platform/files/bytes.h"
#include "platform/files/compound_file.h"
#include "text/fonts/font_table.h"

namespace fv {

// Every record in one way: T is a record below, a table's head, or one of the model's own: Publication, ColorTable,
// LayoutRecord, SiteSettings, FramePage, ChainRecord, HyperlinkRecord, ObjectList, PageTable, FontEntry,
// SlotEntry. False, and nothing changed, when bytes are missing.
template <class T>
bool readRecord(ByteReader& from, T& record, int version = CurrentFileVersion);
template <class T>
void writeRecord(ByteWriter& to, const T& record);
// Puts the fields of a second record into one that was written.
template <class T>
void patchRecord(std::span<std::uint8_t> bytes, const T& record);

// The parts of a publication that its head announces.
struct StoredTables {
  bool pages = true;
  bool frames = true;
  bool standardObjects = true;
  bool overflowObjects = true;
  bool pictures = true;
  bool colors = true;
  bool fonts = true;
  bool printerFonts = true;
  bool embeddedObjects = true;
  bool layout = true;
  bool hyperlinks = true;
  bool web = true;
};

// And those of a page.
inline constexpr std::uint16_t PageWithoutLayout = 2;  // kind of some pages in old files
struct StoredPageParts {
  bool layout = true;
  bool objects = false;
  bool outlines = false;
  std::uint16_t noteCount = 0;
};

struct NoteHead {
  Point position;
  std::uint16_t iconKind = 4;
  std::uint16_t textSize = 0;  // with its zero byte; the texts follow the last head
  KeptImage image;
};

struct PageOrderHead {
  std::uint16_t pageCount = 0;
  PageSlot headSlot;
  std::uint16_t slotCount = 0;
};

struct FrameTableHead {
  FramePageId nextFramePageId;
  ChainKey nextChainKey;
  std::uint16_t recordCount = 0;
  std::uint16_t masterCount = 0;
  KeptImage image;
};

struct FontTableHead {
  std::uint16_t fontCount = 0;
  std::uint16_t highestFaceNumber = 0;
  KeptImage image;
};

struct UrlTableHead {
  std::uint32_t recordCount = 0;
  KeptImage image;
};

struct OleTableHead {
  std::uint16_t slotCount = 0;
  KeptImage image;
};

// ---- Streams that hold one record

// The members that the record holds are replaced; name, folder and tables stay.
FileError ReadPublicationRecord(const Storage& document, const SourceFile& source, Publication& publication,
                                StoredTables& tables);
FileError WritePublicationRecord(Storage& document, const Publication& publication, const StoredTables& tables = {});

FileError ReadColorTable(const Storage& document, const SourceFile& source, ColorTable& table, bool web);
FileError WriteColorTable(Storage& document, const ColorTable& table);

FileError ReadWebInfo(const Storage& document, const SourceFile& source, SiteSettings& web);
FileError WriteWebInfo(Storage& document, const SiteSettings& web);

// Of a page or of the publication.
FileError ReadLayoutStream(const Storage& storage, LayoutRecord& layout);
FileError WriteLayoutStream(Storage& storage, const LayoutRecord& layout);

// ---- The slots of embedded objects, in their storage. A table that is missing is empty.

FileError ReadOleTable(const Storage& ole, SlotTable& table);
FileError WriteOleTable(Storage& ole, const SlotTable& table, const std::function<bool(int slot)>& keep);

}  // namespace fv
