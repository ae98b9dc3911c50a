// The stored form of a publication's head and tables, and the streams that hold nothing else.
#pragma once

#include <functional>

#include "docfile/record_upgrades.h"
#include "model/publication.h"
#include "platform/bytes.h"
#include "platform/compound_file.h"
#include "text/font_table.h"

namespace fv {

// Single records, as they also stand on the clipboard: LayoutRecord, FramePage, ChainRecord, HyperlinkRecord,
// FontEntry, SlotEntry, PostItEntry. False, and nothing changed, when bytes are missing.
template <class Record>
bool readRecord(ByteReader& from, Record& record, int version = CurrentFileVersion);
template <class Record>
void writeRecord(ByteWriter& to, const Record& record);

// Which tables stand beside the head in the same storage.
struct StoredTables {
  bool pages = true;
  bool frames = true;
  bool standardObjects = true;
  bool overflowObjects = true;
  bool pictures = true;
  bool colours = true;
  bool fonts = true;
  bool printerFonts = true;
  bool embeddedObjects = true;
  bool layout = true;
  bool hyperlinks = true;
  bool web = true;
};

// These replace the members that the record holds; name, folder and tables stay.
FileError ReadPublicationRecord(const Storage& document, const SourceFile& source, Publication& publication,
                                StoredTables& tables);
FileError WritePublicationRecord(Storage& document, const Publication& publication, const StoredTables& tables = {});

FileError ReadColorTable(const Storage& document, const SourceFile& source, ColorTable& table, bool web);
FileError WriteColorTable(Storage& document, const ColorTable& table);

FileError ReadWebInfo(const Storage& document, const SourceFile& source, PublicationDefaults& web);
FileError WriteWebInfo(Storage& document, const PublicationDefaults& web);

// Of a page or of the publication.
FileError ReadLayoutStream(const Storage& storage, LayoutRecord& layout);
FileError WriteLayoutStream(Storage& storage, const LayoutRecord& layout);

// In the storage of embedded objects. A table that is missing is empty.
FileError ReadOleTable(const Storage& ole, const SourceFile& source, SlotTable& table);
FileError WriteOleTable(Storage& ole, const SlotTable& table, const std::function<bool(int slot)>& keep);

}  // namespace fv
