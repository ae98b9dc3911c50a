#include "docfile/flat/flat_pages.h"

#include "docfile/flat/flat_objects.h"
#include "docfile/records/publication_records.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

static void append(std::vector<std::uint8_t>& to, Bytes bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

// ---- One page, whose places all count from its head

namespace {

struct PageHead {
  std::uint32_t layout = 0;
  std::uint32_t notes = 0;
  std::uint16_t noteCount = 0;
  std::uint32_t objects = 0;
  std::uint32_t outlines = 0;
};
constexpr auto pageLayout =
    layout<PageHead>(108, field(30, &PageHead::layout), field(54, &PageHead::notes), field(58, &PageHead::noteCount),
                     field(68, &PageHead::objects), field(84, &PageHead::outlines));

}  // namespace

// First all heads, then all texts.
static std::vector<std::uint8_t> readNotes(FlatBytes& file, std::uint64_t place, int count) {
  std::vector<std::uint8_t> notes;
  std::uint64_t textSize = 0;
  for (int i = 0; i < count; ++i, place += flatSize(FlatRecord::Note, file.version())) {
    const std::vector<std::uint8_t> note = file.record(FlatRecord::Note, place);
    NoteHead head;
    ByteReader from(note);
    if (!readRecord(from, head)) return notes;
    textSize += head.textSize;
    append(notes, note);
  }
  append(notes, file.takeSome(place, textSize));
  return notes;
}

static FileError convertPage(FlatBytes& file, std::uint64_t place, FlatObjectReader& objects, Storage& pages, int slot,
                             ObjectList& page) {
  const std::vector<std::uint8_t> head = file.record(FlatRecord::ListHead, place);
  PageHead places;
  if (!pageLayout.read(head, places)) return FileError::Damaged;
  const std::vector<std::uint8_t> record = withoutPlaces(FlatRecord::ListHead, head);
  ByteReader from(record);
  if (!readRecord(from, page) || page.pageRect().empty()) return FileError::Damaged;

  const auto readObjects = [&](std::uint32_t first) {
    return first ? objects.readChain(FlatChain::OfPage, place + first, place) : FlatObjects();
  };
  FlatList lists[] = {{ElementId::Objects, readObjects(places.objects)},
                      {ElementId::OutlinePolygons, readObjects(places.outlines)}};
  std::vector<std::uint8_t> layout;
  if (places.layout != 0 && page.listKind != PageWithoutLayout)
    layout = file.record(FlatRecord::Layout, place + places.layout);
  const std::vector<std::uint8_t> notes = readNotes(file, place + places.notes, places.noteCount);
  Storage storage;
  const std::string name = GetElementName(ElementId::PageStorage, slot);
  FileError error = CreateSubStorage(pages, name, StorageModeCode::Replace, storage);
  if (error == FileError::None) error = writeFlatLists(storage, lists);
  if (error == FileError::None && !layout.empty()) error = writeElement(storage, ElementId::GuideTable, layout);
  if (error == FileError::None && !notes.empty()) error = writeElement(storage, ElementId::PostItTable, notes);
  return error == FileError::None ? writeElement(storage, ElementId::Page, record) : error;
}

// ---- Their order

FileError convertPages(FlatBytes& file, std::uint64_t place, FlatObjectReader& objects, Storage& pages) {
  constexpr int FirstWithArraysBehind = 46;
  constexpr std::size_t HeadSize = 56;
  std::vector<std::uint8_t> table;
  if (place != 0) table = file.record(FlatRecord::PageTable, place);
  if (table.size() < HeadSize) return FileError::Damaged;
  PageOrderHead order;
  std::vector<std::uint8_t> stream = withoutPlaces(FlatRecord::PageTable, Bytes(table).first(HeadSize));
  ByteReader head(stream);
  readRecord(head, order);

  // For each slot: the next one in 2 bytes, its page's place in 4, 4 unused ones, flags in 2.
  const std::size_t slots = order.slotCount;
  if (file.version() >= FirstWithArraysBehind) append(table, file.take(place + HeadSize, 12 * slots));
  if (table.size() < HeadSize + 12 * slots) return FileError::Damaged;
  const Bytes arrays = Bytes(table).subspan(HeadSize);
  ByteReader places(arrays, 2 * slots);
  bool found = false;
  for (std::size_t slot = 0; slot < slots; ++slot) {
    const std::uint32_t at = places.u32();
    ObjectList page;
    const FileError error = at ? convertPage(file, at, objects, pages, int(slot), page) : FileError::NotFound;
    if (error == FileError::Damaged) file.noteDamage();
    if (error == FileError::Damaged || error == FileError::NotFound) continue;
    if (error != FileError::None) return error;
    if (!found || int(slot) == order.headSlot.value) {
      PageTable paper;
      paper.paperCode = page.paperCode;
      paper.pageWidth = page.pageRect().width();
      paper.pageHeight = page.pageRect().height();
      patchRecord(stream, paper);
    }
    found = true;
  }
  if (!found) return FileError::Damaged;
  append(stream, arrays.first(2 * slots));
  append(stream, arrays.subspan(10 * slots, 2 * slots));
  stream.resize(stream.size() + 4 * slots);  // no page has told its fonts
  return writeElement(pages, ElementId::PageTable, stream);
}

}  // namespace fv
