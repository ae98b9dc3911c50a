/*
 * Converts the table of pages and the pages it names into one table stream and a storage for each
 * page. convertPages copies the head of the table, walks through the slots and calls convertPage
 * for those with a place. A damaged page is noted and left out, while other errors end the work.
 * The caller's FlatObjectReader serves all pages, so its picture uses and embedded slots add up
 * over them.
 */
#include "docfile/flat/flat_pages.h"

#include "docfile/flat/flat_objects.h"
#include "docfile/records/publication_records.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

// ---- One page, whose places all count from its head

namespace {

struct PageHead {
  // Here and in the places below, 0 means that the page has none.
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
  constexpr std::size_t TextSizeAt = 10;
  // The run collects what it takes in one stream. While the heads are taken their text sizes are
  // added up, and then the texts are taken in one piece: two notes with 30 and 12 give 42 bytes
  // behind the heads.
  FlatRun notes(file, place);
  std::uint64_t textSize = 0;
  for (int i = 0; i < count && notes.take(FlatRecord::Note); ++i)
    textSize += ByteReader(notes.last(), TextSizeAt).u16();
  notes.takeBytes(textSize);
  return std::move(notes.stream);
}

// Head, objects, layout and notes are read before the storage is made, so a page whose head can't
// be used leaves no storage behind. The page's own record is written last, after its other streams
// have succeeded.
static FileError convertPage(FlatBytes& file, std::uint64_t place, FlatObjectReader& objects, Storage& pages, int slot,
                             ObjectList& page) {
  const std::vector<std::uint8_t> head = file.record(FlatRecord::ListHead, place);
  PageHead places;
  if (!pageLayout.read(head, places)) return FileError::Damaged;
  const std::vector<std::uint8_t> record = withoutPlaces(FlatRecord::ListHead, head);
  ByteReader from(record);
  if (!readRecord(from, page) || page.pageRect().empty()) return FileError::Damaged;

  const auto readObjects = [&](std::uint32_t first) {
    // The page is also the base of the chain: for a page at 2000 and a first object at 108 reading
    // starts at 2108, and the links count from 2000 too.
    return first ? objects.readChain(FlatChain::OfPage, place + first, place) : FlatObjects();
  };
  // Both lists are written by one call, which keeps ids unique on the page; where two are equal,
  // the object keeps its id and the outline gets a new one.
  FlatList lists[] = {{ElementId::Objects, readObjects(places.objects)},
                      {ElementId::OutlinePolygons, readObjects(places.outlines)}};
  std::vector<std::uint8_t> layout;
  if (places.layout != 0 && page.listKind != PageWithoutLayout)
    layout = file.record(FlatRecord::Layout, place + places.layout);
  const std::vector<std::uint8_t> notes = readNotes(file, places.notes ? place + places.notes : 0, places.noteCount);
  Storage storage;
  const std::string name = GetElementName(ElementId::PageStorage, slot);
  FileError error = CreateSubStorage(pages, name, StorageModeCode::Replace, storage);
  if (error == FileError::None) error = writeFlatLists(storage, lists);
  if (error == FileError::None && !layout.empty()) error = writeElement(storage, ElementId::GuideTable, layout);
  if (error == FileError::None && !notes.empty()) error = writeElement(storage, ElementId::PostItTable, notes);
  return error == FileError::None ? writeElement(storage, ElementId::Page, record) : error;
}

// ---- Their order

static void setPaper(std::span<std::uint8_t> pageTable, const ObjectList& page) {
  PageTable paper;
  paper.paperCode = page.paperCode;
  paper.pageWidth = page.pageRect().width();
  paper.pageHeight = page.pageRect().height();
  patchRecord(pageTable, paper);
}

FileError convertPages(FlatBytes& file, std::uint64_t place, FlatObjectReader& objects, Storage& pages) {
  constexpr int FirstWithArraysBehind = 46;
  constexpr std::size_t HeadSize = 56;
  FlatRun table(file, place);
  if (!table.take(FlatRecord::PageTable)) return FileError::Damaged;
  // A copy of the 56 bytes of the head, without the places of the old file. Reading the order,
  // setting the paper and appending the arrays work on this copy.
  ByteWriter to{withoutPlaces(FlatRecord::PageTable, Bytes(table.stream).first(HeadSize))};
  PageOrderHead order;
  ByteReader head(to.bytes);
  readRecord(head, order);

  // For each slot: the next one in 2 bytes, its page's place in 4, 4 unused ones, flags in 2.
  const std::size_t slots = order.slotCount;
  // From version 46 on the arrays are no part of the record and must be taken separately. Either
  // way head and arrays need 56 + 12 * slots bytes, 176 for ten slots.
  if (file.version() >= FirstWithArraysBehind) table.takeBytes(12 * slots);
  if (table.stream.size() < HeadSize + 12 * slots) return FileError::Damaged;
  // This is a view into the stream, so it must be made after takeBytes, which lets the stream
  // grow.
  const Bytes arrays = Bytes(table.stream).subspan(HeadSize);
  // With ten slots the next ones are in bytes 0 to 19, the places in 20 to 59 and the flags in 100
  // to 119.
  ByteReader places(arrays, 2 * slots);
  bool found = false;
  for (std::size_t slot = 0; slot < slots; ++slot) {
    const std::uint32_t at = places.u32();
    if (at == 0) continue;
    ObjectList page;
    const FileError error = convertPage(file, at, objects, pages, int(slot), page);
    if (error == FileError::Damaged) {
      file.noteDamage();
      continue;
    }
    if (error != FileError::None) return error;
    // The first page that can be read sets the paper, and the one in the head slot replaces it. If
    // that one is damaged, the paper of the first stays.
    if (!found || int(slot) == order.headSlot.value) setPaper(to.bytes, page);
    found = true;
  }
  if (!found) return FileError::Damaged;
  // The new table keeps the next ones and the flags and leaves out the places, as pages are now
  // found by the slot in their storage's name.
  to.append(arrays.first(2 * slots));
  to.append(arrays.subspan(10 * slots, 2 * slots));
  to.bytes.resize(to.bytes.size() + 4 * slots);  // no page has told its fonts
  return writeElement(pages, ElementId::PageTable, to.bytes);
}

}  // namespace fv
