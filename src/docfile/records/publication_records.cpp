/*
 * Translates the fixed records of a publication's streams between bytes and model structures. A
 * specialization of Stored gives each type its layout and its growth over the versions, and
 * readRecord, writeRecord and patchRecord work from that. The stream functions at the end join
 * them to the elements of a storage, mostly through readOne and writeOne. Publication and
 * StoredTables describe different places of the same 162 bytes, so the first is written and the
 * second patched over it.
 */
#include "docfile/records/publication_records.h"

#include <algorithm>

#include "docfile/damage_report.h"
#include "docfile/records/element_names.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

namespace {

// The layout of a type, and what the record gained in time.
template <class T>
struct Stored;

// For records without growth. A type that has no member image must have an empty list like this
// one, or readRecord does not compile for it.
struct NeverGrew {
  static constexpr std::array<RecordGrowth, 0> growth{};
};

// ---- The publication

constexpr std::int32_t HighestFreshId = 0x7000'0000;

// Has its own functions instead of being a plain field because the number read is checked before
// the publication takes it. Writing stores the number unchanged.
constexpr auto nextIdField = stored::Field{
    70, 4,
    [](const std::uint8_t* from, Publication& publication) {
      // Whatever a damaged file says, new numbers must differ from those in use.
      const auto next = stored::loadNumber<std::int32_t>(from);
      // Zero, a negative number and anything from 0x70000000 up give way to stored::LengthLimit: a
      // stored 500 stays 500, a stored -1 does not. The upper bound leaves some 268 million
      // further numbers before signed 32 bits run out.
      publication.nextObjectId = ObjectId(next > 0 && next < HighestFreshId ? next : stored::LengthLimit);
    },
    [](std::uint8_t* to, const Publication& publication) { stored::storeNumber(to, publication.nextObjectId.value); }};

// The places skipped here, such as 2 to 13 and 54 to 69, belong to the slots of StoredTables. A
// field added to one of the two layouts must stay clear of the other.
template <>
struct Stored<Publication> {
  static constexpr auto layout = fv::layout<Publication>(
      162,
      oneOf<PublicationKind::PaperTemplate, PublicationKind::Paper, PublicationKind::Stylesheet,
            PublicationKind::Defaults, PublicationKind::Portfolio, PublicationKind::Web, PublicationKind::WebTemplate>(
          0, &Publication::kind),
      field(14, &Publication::firstPageNumber), field(24, &Publication::flags), nextIdField,
      field(74, &Publication::proofLanguage),
      ranged(78, &Publication::paperSideMode, PaperSideMode::None, PaperSideMode::FrontAndBack),
      text(80, 64, &Publication::paperDesignName), field<std::uint16_t>(144, &Publication::autoComposeText),
      field(146, &Publication::autoflowOptions));
  // Version 72 added the last 108 bytes: 162 - 108 = 54, so an older record ends just before the
  // slot of the embedded objects. ReadPublicationRecord tests for the same version, and the two
  // must agree.
  static constexpr std::array growth{RecordGrowth{72, 108}};
};

// Must keep the size of the Publication layout, since both are laid over one record.
template <>
struct Stored<StoredTables> : NeverGrew {
  static constexpr auto layout = fv::layout<StoredTables>(
      162, slot(2, &StoredTables::pages), slot(6, &StoredTables::standardObjects), slot(10, &StoredTables::pictures),
      slot(16, &StoredTables::frames), slot(20, &StoredTables::overflowObjects), slot(26, &StoredTables::colors),
      slot(30, &StoredTables::fonts), slot(34, &StoredTables::printerFonts), slot(54, &StoredTables::embeddedObjects),
      slot(58, &StoredTables::layout), slot(62, &StoredTables::hyperlinks), slot(66, &StoredTables::web));
};

// ---- Colors

constexpr auto colorEntryLayout = layout<ColorTableEntry>(
    42, text(0, 30, &ColorTableEntry::name), field(30, &ColorTableEntry::color), field(34, &ColorTableEntry::inkWord),
    oneOf<ColorKind::Plain, ColorKind::Cmyk, ColorKind::Pantone>(38, &ColorTableEntry::colorKind),
    field(40, &ColorTableEntry::pantoneValue));

// Entry n starts at 2 + 42 * n, so entry 3 lies at 128; ReadColorTable relies on this when it
// inserts one. The count in front is worked out by usedCount on writing and has no member to be
// read into.
template <>
struct Stored<ColorTable> : NeverGrew {  // at its end, that is
  static constexpr auto layout =
      fv::layout<ColorTable>(2572, told<std::uint16_t>(0, [](const ColorTable& table) { return table.usedCount(); }),
                             part(2, colorEntryLayout, &ColorTable::entries));
};

// ---- Web site

template <>
struct Stored<SiteSettings> {
  using Web = SiteSettings;
  static constexpr auto layout = fv::layout<Web>(
      2084, path(0, 520, &Web::backgroundPicture), field(520, &Web::backgroundColor), field(524, &Web::linkColor),
      field(528, &Web::followedLinkColor), field(532, &Web::textColor), text(536, 256, &Web::title),
      text(792, 500, &Web::keywords), text(1292, 256, &Web::description), field(1548, &Web::siteFlags),
      text(1552, 256, &Web::schemeName), length(1808, &Web::backgroundWidth), length(1812, &Web::backgroundHeight),
      text(1824, 260, &Web::homePageName));
  // What came later lies at the end: 2084 - 260 = 1824 is where homePageName starts, and 1824 - 16
  // = 1808 where the background lengths start. A record older than version 91 therefore has 1808
  // bytes.
  static constexpr std::array growth{RecordGrowth{91, 16}, RecordGrowth{92, 260}};
};

// ---- Layouts of pages and frames: the same blocks in other places

constexpr auto gutterLayout =
    layout<GutterGuide>(8, length(0, &GutterGuide::firstLine), length(4, &GutterGuide::secondLine));
// The numbers at 10, 18 and 22 are carried along in kept. A pointer to member cannot name one
// element of an array, so a function reaches each; its auto& serves a constant column on writing
// as well as one being read.
constexpr auto columnLayout = layout<ColumnEntry>(26, field(0, &ColumnEntry::entryWord), length(2, &ColumnEntry::top),
                                                  length(6, &ColumnEntry::width),
                                                  reached<std::int32_t>(
                                                      10, [](auto& column) -> auto& { return column.kept[0]; }),
                                                  length(14, &ColumnEntry::bottom),
                                                  reached<std::int32_t>(
                                                      18, [](auto& column) -> auto& { return column.kept[1]; }),
                                                  reached<std::int32_t>(
                                                      22, [](auto& column) -> auto& { return column.kept[2]; }));

// The caller gives the total size and the starts of margins, gutters and columns; fields that only
// one record has follow as the last arguments. The three starts have one type, so the compiler
// does not notice when two are swapped.
template <class Record, class... Fields>
consteval auto blocksLayout(std::size_t size, std::size_t margins, std::size_t gutters, std::size_t columns,
                            Fields... fields) {
  // The outer column edges have no arguments of their own: the left one lies 4 bytes before the
  // gutters, the right one 152 bytes after their start, behind room for 19 gutters of 8 bytes.
  // Gutters at 212 give edges at 208 and 364.
  return layout<Record>(size, field(margins, &Record::margins), length(gutters - 4, &Record::leftColumnEdge),
                        part(gutters, gutterLayout, &Record::gutters), length(gutters + 152, &Record::rightColumnEdge),
                        part(columns, columnLayout, &Record::columns), fields...);
}

template <>
struct Stored<LayoutRecord> : NeverGrew {
  // Margins start at 16, gutters at 212 and columns at 784.
  static constexpr auto layout =
      blocksLayout<LayoutRecord>(1596, 16, 212, 784, length(0, &LayoutRecord::gridSpacingX),
                                 length(4, &LayoutRecord::gridSpacingY), length(376, &LayoutRecord::horizontalGuides),
                                 length(576, &LayoutRecord::verticalGuides), field(1572, &LayoutRecord::gridOrigin),
                                 length(1580, &LayoutRecord::unitLengthX), length(1584, &LayoutRecord::divisionsX),
                                 length(1588, &LayoutRecord::unitLengthY), length(1592, &LayoutRecord::divisionsY));
};

// Here the margins come behind the rest, at 964, with gutters at 800 and columns at 8. The column
// edges fall at 796 and 952.
constexpr auto frameBlocksLayout = blocksLayout<LayoutBlocks>(1016, 964, 800, 8);
// Spans all 1016 bytes of a frame page, although the page's own fields from 980 on lie in the same
// range.
constexpr auto frameLayoutField = stored::Field{0, 1016,
                                                [](const std::uint8_t* from, FramePage& page) {
                                                  // The blocks are read into a fresh value and the
                                                  // page then takes a new SharedValue, instead of
                                                  // having the one it held changed in place.
                                                  LayoutBlocks blocks;
                                                  frameBlocksLayout.read({from, frameBlocksLayout.size}, blocks);
                                                  page.layout = SharedValue(blocks);
                                                },
                                                [](std::uint8_t* to, const FramePage& page) {
                                                  // A patch sets only the places that the blocks name.
                                                  // The id, links and flags from 980 on share this
                                                  // range and must keep their bytes.
                                                  frameBlocksLayout.patch({to, frameBlocksLayout.size}, *page.layout);
                                                }};

template <>
struct Stored<FramePage> : NeverGrew {
  // Both halves of the placement key are worked out from the page on writing and have no member to
  // be read into. The types given for pageSlot and frameCount fix their stored width at 16 bits.
  static constexpr auto layout =
      fv::layout<FramePage>(1016, frameLayoutField, field(980, &FramePage::id), field(984, &FramePage::next),
                            field(988, &FramePage::previous), field(992, &FramePage::chainKey),
                            field<std::int16_t>(996, &FramePage::pageSlot), field(998, &FramePage::flags),
                            field(1002, &FramePage::boxId), field<std::uint16_t>(1006, &FramePage::frameCount),
                            told<std::int32_t>(1008, [](const FramePage& page) { return page.placementKey().first; }),
                            told<std::int32_t>(1012, [](const FramePage& page) { return page.placementKey().second; }));
};

template <>
struct Stored<ChainRecord> : NeverGrew {
  static constexpr auto layout =
      fv::layout<ChainRecord>(274, text(0, 260, &ChainRecord::name), field(260, &ChainRecord::key),
                              field(264, &ChainRecord::flags), field(268, &ChainRecord::textScale));
};

template <>
struct Stored<FrameTableHead> : NeverGrew {
  // The zeros at 8, 14 and 22 are constants with no member behind them: reading hands them to
  // nobody, and writing puts them in.
  static constexpr auto layout = fv::layout<FrameTableHead>(
      28, field(0, &FrameTableHead::nextFramePageId), field(4, &FrameTableHead::nextChainKey),
      written<std::uint32_t>(8, 0), field(12, &FrameTableHead::recordCount), written<std::uint64_t>(14, 0),
      written<std::uint32_t>(22, 0), field(26, &FrameTableHead::masterCount));
};

// ---- Pages

template <>
struct Stored<PageTable> : NeverGrew {
  // Has the same 44 bytes as PageOrderHead, and their places interlock: this layout uses 2 and
  // then 8 onward, the other 0, 4 and 6. A new field has to respect both.
  static constexpr auto layout = fv::layout<PageTable>(
      44, written<std::uint16_t>(2, 1), written<std::uint64_t>(8, 0), written<std::uint64_t>(16, 0),
      written<std::uint32_t>(24, 0), field(28, &PageTable::paperCode), length(30, &PageTable::pageWidth),
      length(34, &PageTable::pageHeight), field(38, &PageTable::viewZoom), field(40, &PageTable::viewOriginX),
      field(42, &PageTable::viewOriginY));
};

template <>
struct Stored<PageOrderHead> : NeverGrew {
  static constexpr auto layout =
      fv::layout<PageOrderHead>(44, field(0, &PageOrderHead::pageCount),
                                field<std::int16_t>(4, &PageOrderHead::headSlot), field(6, &PageOrderHead::slotCount));
};

template <>
struct Stored<ObjectList> : NeverGrew {
  // No field starts from 26 to 43. StoredPageParts, also of 60 bytes, has its slots and note count
  // there, so the two can lie over one block.
  static constexpr auto layout = fv::layout<ObjectList>(
      60, field(0, &ObjectList::listKind), written<std::uint32_t>(2, 0), field(6, &ObjectList::pageTopLeft),
      field(14, &ObjectList::pageBottomRight), field(22, &ObjectList::paperCode), field(24, &ObjectList::listFlags),
      field(44, &ObjectList::viewZoom), field(48, &ObjectList::viewOrigin));
};

template <>
struct Stored<StoredPageParts> : NeverGrew {
  // The number at 32 repeats noteCount as a yes or no: 3 notes write 1, none writes 0. On reading,
  // noteCount alone counts.
  static constexpr auto layout = fv::layout<StoredPageParts>(
      60, slot(26, &StoredPageParts::layout), field(30, &StoredPageParts::noteCount),
      told<std::uint32_t>(32, [](const StoredPageParts& parts) { return parts.noteCount > 0; }),
      slot(36, &StoredPageParts::objects), slot(40, &StoredPageParts::outlines));
};

template <>
struct Stored<NoteHead> : NeverGrew {
  // The number at 12 follows from textSize in the same way: 1 when there is text, otherwise 0.
  static constexpr auto layout = fv::layout<NoteHead>(
      32, field(0, &NoteHead::position), ranged(8, &NoteHead::iconKind, 0, 4), field(10, &NoteHead::textSize),
      told<std::uint32_t>(12, [](const NoteHead& note) { return note.textSize > 0; }));
};

// ---- Hyperlinks

// Files lie there as paths, all else as texts; so the kind is read first.
constexpr auto linkTarget = stored::Field{
    4, 300,
    [](const std::uint8_t* from, HyperlinkRecord& link) {
      const Bytes bytes(from, 300);
      link.target = link.linkKind == HyperlinkKind::File ? stored::loadPath(bytes) : stored::loadText(bytes);
    },
    [](std::uint8_t* to, const HyperlinkRecord& link) {
      // Must choose by the same kind as the reading function, or a target would not come back as
      // it was stored.
      const std::span bytes(to, 300);
      link.linkKind == HyperlinkKind::File ? stored::storePath(bytes, link.target)
                                           : stored::storeText(bytes, link.target);
    }};

template <>
struct Stored<HyperlinkRecord> {
  using Link = HyperlinkRecord;
  // linkKind stands at 312 yet is named before linkTarget at 4, since fields are read in the order
  // of this list. Sorting them by place would decode the target by the kind of a fresh record.
  static constexpr auto layout = fv::layout<Link>(
      626, written<std::uint32_t>(0, 0), ranged(312, &Link::linkKind, HyperlinkKind::None, HyperlinkKind::File),
      linkTarget, field(304, &Link::id), field(306, &Link::useMark), field(308, &Link::targetPage),
      text(314, 300, &Link::alternativeText), field(614, &Link::webFlags), field(618, &Link::sourcePage));
  // Version 97 added sourcePage at 626 - 8 = 618, and version 94 the fields from 618 - 304 = 314,
  // where alternativeText starts. Older records have 314 bytes.
  static constexpr std::array growth{RecordGrowth{94, 304}, RecordGrowth{97, 8}};
};

template <>
struct Stored<UrlTableHead> : NeverGrew {
  static constexpr auto layout =
      fv::layout<UrlTableHead>(12, field(0, &UrlTableHead::recordCount), written<std::uint32_t>(4, 0));
};

// ---- Fonts

template <>
struct Stored<FontTableHead> : NeverGrew {
  static constexpr auto layout =
      fv::layout<FontTableHead>(22, field(0, &FontTableHead::fontCount), written<std::uint64_t>(2, 0),
                                field(10, &FontTableHead::highestFaceNumber), written<std::uint16_t>(12, 0));
};

template <>
struct Stored<FontEntry> : NeverGrew {
  static constexpr auto layout =
      fv::layout<FontEntry>(48, text(0, 32, &FontEntry::name), field(32, &FontEntry::stylesUsed),
                            field(34, &FontEntry::conversionFlags), field(38, &FontEntry::faceNumber),
                            field(40, &FontEntry::flags), field(42, &FontEntry::device), written<std::uint32_t>(44, 0));
};

// ---- Slots of embedded objects

template <>
struct Stored<OleTableHead> : NeverGrew {
  // One 32-bit mark for each slot follows these 14 bytes, so another size here would move the
  // marks as well.
  static constexpr auto layout =
      fv::layout<OleTableHead>(14, field(0, &OleTableHead::slotCount), written<std::uint32_t>(2, 0));
};

template <>
struct Stored<SlotEntry> : NeverGrew {
  // The stored useCount leaves out unsaved uses; WriteOleTable subtracts them before an entry gets
  // here.
  static constexpr auto layout = fv::layout<SlotEntry>(14, field(0, &SlotEntry::flags), field(2, &SlotEntry::useCount),
                                                       written<std::uint16_t>(4, 0), field(6, &SlotEntry::value));
};

// ---- In one way

template <class T>
constexpr bool KeepsImage = requires(T record) {
  // Holds for types with a member image, which receives the bytes of the record on reading.
  // readRecord and writeRecord choose their way by it at compile time, so adding such a member to
  // a type changes how it is handled here.
  record.image;
};

// A stream with one record.
template <class T>
FileError readOne(const Storage& storage, ElementId id, int version, T& record, int number = 0) {
  // An error of readElement is passed on as it is, so a caller can tell a stream that is not found
  // from one whose record cannot be read, which is Damaged.
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(storage, id, bytes, number);
  if (error != FileError::None) return error;
  ByteReader from(bytes);
  return readRecord(from, record, version) ? FileError::None : FileError::Damaged;
}

template <class T>
FileError writeOne(Storage& storage, ElementId id, const T& record, int number = 0) {
  ByteWriter to;
  writeRecord(to, record);
  return writeElement(storage, id, to.bytes, number);
}

}  // namespace

template <class T>
bool readRecord(ByteReader& from, T& record, int version) {
  constexpr const auto& layout = Stored<T>::layout;
  if constexpr (KeepsImage<T>) {
    // Growth and version tell readKept how long the record was in an older file.
    return readKept(from, layout, Stored<T>::growth, version, record, record.image);
  } else {
    // Without an image the record is read at its full present size and the version plays no part.
    // The assertion stops the build when such a type is given growth, which this branch could not
    // follow.
    static_assert(Stored<T>::growth.empty());
    return layout.read(from.take(layout.size), record);
  }
}

template <class T>
void writeRecord(ByteWriter& to, const T& record) {
  // Stays empty for a type that has no image.
  KeptImage image;
  if constexpr (KeepsImage<T>) image = record.image;
  writeKept(to, Stored<T>::layout, record, image);
}

// The bytes must already hold a whole record, such as one that writeRecord has just made.
template <class T>
void patchRecord(std::span<std::uint8_t> bytes, const T& record) {
  Stored<T>::layout.patch(bytes, record);
}

// The bodies of the templates are in this source, so others need these explicit instantiations to
// link. A new type needs its Stored specialization and a line below; that line also checks the
// assertion in readRecord.
#define FV_STORED_RECORD(T)                         \
  template bool readRecord(ByteReader&, T&, int);   \
  template void writeRecord(ByteWriter&, const T&); \
  template void patchRecord(std::span<std::uint8_t>, const T&);
FV_STORED_RECORD(Publication)
FV_STORED_RECORD(StoredTables)
FV_STORED_RECORD(ColorTable)
FV_STORED_RECORD(SiteSettings)
FV_STORED_RECORD(LayoutRecord)
FV_STORED_RECORD(FramePage)
FV_STORED_RECORD(ChainRecord)
FV_STORED_RECORD(FrameTableHead)
FV_STORED_RECORD(PageTable)
FV_STORED_RECORD(PageOrderHead)
FV_STORED_RECORD(ObjectList)
FV_STORED_RECORD(StoredPageParts)
FV_STORED_RECORD(NoteHead)
FV_STORED_RECORD(HyperlinkRecord)
FV_STORED_RECORD(UrlTableHead)
FV_STORED_RECORD(FontTableHead)
FV_STORED_RECORD(FontEntry)
FV_STORED_RECORD(OleTableHead)
FV_STORED_RECORD(SlotEntry)
#undef FV_STORED_RECORD

// ---- Streams that hold one record

FileError ReadPublicationRecord(const Storage& document, const SourceFile& source, Publication& publication,
                                StoredTables& tables) {
  const FileError error = readOne(document, ElementId::Document, source.version, publication);
  if (error != FileError::None) return error;
  // The tables lie in the same bytes, so they come from the image just kept and not from the
  // stream again. A record from before version 72 cannot say whether the four later tables exist,
  // so their slots are set to true afterwards.
  ByteReader from(*publication.image);
  readRecord(from, tables);
  // The record of the first versions ended in front of these.
  if (source.version < 72) tables.embeddedObjects = tables.layout = tables.hyperlinks = tables.web = true;
  return FileError::None;
}

FileError WritePublicationRecord(Storage& document, const Publication& publication, const StoredTables& tables) {
  // writeRecord has to come first, as it makes the bytes that the patch then changes. The slots
  // thus come from tables, whatever the kept image had in their places.
  ByteWriter to;
  writeRecord(to, publication);
  patchRecord(to.bytes, tables);
  return writeElement(document, ElementId::Document, to.bytes);
}

FileError ReadColorTable(const Storage& document, const SourceFile& source, ColorTable& table, bool web) {
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(document, ElementId::ColorTable, bytes);
  if (error != FileError::None) return error;
  // The color of Web texts had no entry before version 95.
  constexpr std::size_t EntrySize = colorEntryLayout.size, WebEntryAt = 2 + ColorTable::WebText * EntrySize;
  // Must happen before the record is read: without the zeroed entry, each color behind WebText
  // would land one place too early, 42 bytes off. The size test keeps the insertion point within
  // the bytes; exactly at their end is still allowed.
  if (source.version < 95 && bytes.size() >= WebEntryAt) bytes.insert(bytes.begin() + WebEntryAt, EntrySize, 0);
  ByteReader from(bytes);
  if (!readRecord(from, table)) return FileError::Damaged;
  upgradeColors(table, source.version, web);
  // A fresh table supplies the three fixed entries when they have no name, with color and kind
  // along with the name. This comes after upgradeColors, so an entry is judged as the upgrade left
  // it.
  const ColorTable fresh;
  for (int entry : {ColorTable::Register, ColorTable::BlackEntry, ColorTable::WhiteEntry}) {
    if (table.entries[entry].name.empty()) table.entries[entry] = fresh.entries[entry];
  }
  return FileError::None;
}

FileError WriteColorTable(Storage& document, const ColorTable& table) {
  return writeOne(document, ElementId::ColorTable, table);
}

FileError ReadWebInfo(const Storage& document, const SourceFile& source, SiteSettings& web) {
  // The version matters here, as the record grew in versions 91 and 92.
  return readOne(document, ElementId::WebInfo, source.version, web);
}
FileError WriteWebInfo(Storage& document, const SiteSettings& web) {
  return writeOne(document, ElementId::WebInfo, web);
}

FileError ReadLayoutStream(const Storage& storage, LayoutRecord& layout) {
  // LayoutRecord has no growth, so the current version can stand for that of any file.
  return readOne(storage, ElementId::GuideTable, CurrentFileVersion, layout);
}
FileError WriteLayoutStream(Storage& storage, const LayoutRecord& layout) {
  return writeOne(storage, ElementId::GuideTable, layout);
}

// ---- Slots of embedded objects

FileError ReadOleTable(const Storage& ole, SlotTable& table) {
  // Emptied first, so a storage without the table's stream gives an empty table and no error.
  table = SlotTable();
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(ole, ElementId::OleTable, bytes);
  if (error != FileError::None) return error == FileError::NotFound ? FileError::None : error;
  ByteReader from(bytes);
  OleTableHead head;
  // Each slot needs a mark of 4 bytes, so the count is held against what is left before anything
  // is resized: with 11 bytes left, 2 slots pass and 3 are Damaged.
  if (!readRecord(from, head) || head.slotCount > from.left() / 4) return FileError::Damaged;
  table.image = head.image;
  table.entries.resize(head.slotCount);
  const Storage entries = openElement(ole, ElementId::OleResourceEntries);
  const DamageReport report;
  for (int i = 0; i < head.slotCount; ++i) {
    // A mark of zero leaves the slot empty but still takes its place, so the slots behind it keep
    // their numbers.
    if (from.u32() == 0) continue;
    // The object's data has the number of the slot, so a slot stays when only its entry is gone.
    SlotEntry& entry = table.entries[i].emplace();
    // A failed entry is noted and the loop goes on, so one bad entry does not cost the others.
    if (readOne(entries, ElementId::OleResourceEntry, CurrentFileVersion, entry, i) != FileError::None)
      DamageReport::note();
  }
  return FileError::None;
}

FileError WriteOleTable(Storage& ole, const SlotTable& table, const std::function<bool(int slot)>& keep) {
  ByteWriter to;
  // Counts all slots, also those that will not be kept, because each gets a mark below.
  writeRecord(to, OleTableHead{std::uint16_t(table.entries.size()), table.image});
  Storage entries;
  for (int i = 0; i < int(table.entries.size()); ++i) {
    const std::optional<SlotEntry>& entry = table.entries[i];
    // keep is asked only about slots that have an entry and are saved. If the middle one of three
    // is dropped, the marks are 1, 0, 1 and the entries are written under numbers 0 and 2.
    const bool kept = entry && entry->isSaved() && keep(i);
    to.u32(kept ? 1 : 0);
    if (!kept) continue;
    FileError error = FileError::None;
    // The storage of the entries is created at the first kept slot, so a table with none creates
    // no storage.
    if (!entries) {
      const std::string name = GetElementName(ElementId::OleResourceEntries);
      error = CreateSubStorage(ole, name, StorageModeCode::Replace, entries);
    }
    // The subtraction is done on a copy, and the table in memory keeps its full count: 5 uses with
    // 2 unsaved are stored as 3.
    SlotEntry saved = *entry;
    saved.useCount = std::uint16_t(saved.useCount - saved.unsavedUses);
    if (error == FileError::None) error = writeOne(entries, ElementId::OleResourceEntry, saved, i);
    if (error != FileError::None) return error;
  }
  // Written last, so an error in an entry returns before the marks that announce the entries reach
  // the storage.
  return writeElement(ole, ElementId::OleTable, to.bytes);
}

}  // namespace fv
