/*
 * Turns a document kept in one stream into the storages and streams of a compound file.
 * convertFlatFile checks the header and hands over to Conversion, whose run reads the document
 * record, makes the storages and then takes fonts, shared objects and pages in this order. The
 * order matters: stories are converted with the fonts, and pictures are copied by the uses counted
 * while page objects were read. The first error of writing is kept while later steps still run,
 * and damage in the source is gathered by the FlatBytes and reported apart from it.
 */
#include "docfile/flat/flat_files.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "docfile/files/file_probe.h"
#include "docfile/flat/flat_objects.h"
#include "docfile/flat/flat_pages.h"
#include "docfile/flat/flat_pictures.h"
#include "docfile/flat/flat_tables.h"
#include "docfile/records/publication_records.h"
#include "docfile/streams/font_streams.h"
#include "shared/storages.h"

namespace fv {

namespace {

// ---- What belongs to no page stands in one chain

struct SharedObjects {
  FlatObjects overflowing, styles, prototypes, pasteboard, masters;
};

// Relies on the order within the chain: overflowing texts, then styles and prototypes in any
// mixture, then the pasteboard, then masters. Each loop stops at the first object that doesn't
// belong to it, and the next loop goes on from there.
SharedObjects sharedOut(FlatObjects chain) {
  constexpr std::uint16_t OfThisChain = 15;
  SharedObjects shared;
  auto next = chain.begin();
  for (; next != chain.end() && next->overflows; ++next) shared.overflowing.push_back(std::move(*next));
  for (; next != chain.end() && next->isStandard; ++next)
    (next->isStyle ? shared.styles : shared.prototypes).push_back(std::move(*next));
  for (; next != chain.end() && next->flags & OnPasteboard; ++next) {
    // The lowest four bits mean something in the shared chain alone, so they must not reach the
    // stored record: flags 0x0203 become 0x0200. The test for the pasteboard in the loop has to
    // come first, as it needs one of these bits.
    next->flags &= std::uint16_t(~OfThisChain);
    shared.pasteboard.push_back(std::move(*next));
  }
  // Whatever is left counts as a master, also an object that stands out of order.
  std::move(next, chain.end(), std::back_inserter(shared.masters));
  return shared;
}

// ---- The whole file

class Conversion {
 public:
  // Header and root are held by reference and must outlive the conversion.
  Conversion(Bytes bytes, const FileInfoHeader& header, Storage& root)
      : file_(bytes, header.version), header_(header), root_(root) {}
  FlatRead run();

 private:
  void makeStorages();
  void write(ElementId id, Bytes table);
  void writeFonts(const FontTable& fonts);
  void takeFonts(const FlatDocument& from);
  void takeSharedObjects(const FlatDocument& from);
  void writeLevel(ElementId id, FlatObjects objects);
  void takePages(const FlatDocument& from);
  // Keeps the first error: after None, A, B it is A. The argument is evaluated before the call, so
  // a step runs even when an earlier one has failed.
  void keep(FileError error) { error_ = error_ == FileError::None ? error : error_; }

  FlatBytes file_;
  const FileInfoHeader& header_;
  Storage& root_;
  Storage document_, resources_, pages_, ole_;
  std::optional<OldFonts> fonts_;  // of the first versions
  // Holds references to the storage and the fonts, which are both still empty here. makeStorages
  // and takeFonts must have filled them before the first chain is read.
  FlatObjectReader objects_{file_, ole_, fonts_};
  FileError error_ = FileError::None;
};

// Parents come before their children, as each storage is made within one that is already open.
void Conversion::makeStorages() {
  const auto make = [this](Storage& parent, ElementId id, Storage& storage) {
    keep(CreateSubStorage(parent, GetElementName(id), StorageModeCode::MakeOrOpen, storage));
  };
  make(root_, ElementId::DocumentStorage, document_);
  make(document_, ElementId::Resources, resources_);
  make(document_, ElementId::Pages, pages_);
  make(document_, ElementId::Ole, ole_);
  // These two exist in the result even when the file has no objects for them, since writeFlatLists
  // makes no storage for an empty list.
  for (ElementId list : {ElementId::Styles, ElementId::StandardObjects}) {
    Storage empty;
    make(document_, list, empty);
  }
}

// An empty table is not an error and leaves no stream.
void Conversion::write(ElementId id, Bytes table) {
  if (!table.empty()) keep(writeElement(document_, id, table));
}

// ---- Fonts

static constexpr std::uint16_t OnlyFace = 1;

// In the codes with which a story begins.
static void nameOnlyFace(std::vector<StoryWord>& words) {
  // Word 0 begins the story, so codes are looked for from word 1 up to the start of the text. The
  // search moves by whole items, so that an argument is not taken for a code. A font code that is
  // there gets the new argument, 4 * 1 = 4; otherwise code and argument are inserted right behind
  // word 0.
  if (words.empty()) return;
  const StoryWord font[] = {codeWord(int(StoryCode::Font), 1), 4 * OnlyFace};
  for (std::size_t i = 1; i + 1 < words.size() && words[i] != StoryWords::TextStart;
       i += std::size_t(itemLength(words[i]))) {
    if (words[i] == font[0]) return void(words[i + 1] = font[1]);
  }
  words.insert(words.begin() + 1, std::begin(font), std::end(font));
}

void Conversion::writeFonts(const FontTable& fonts) {
  Publication holder;
  holder.parts.part<FontTable>() = fonts;
  keep(WriteFontTable(document_, holder, nullptr));
}

// The table must be written before it is read back for the old fonts. A file that names a single
// face gets a table of one entry with the number 1, the one that nameOnlyFace puts into the text
// prototype. From version 29 on fonts_ stays empty, and stories keep their words as they are.
void Conversion::takeFonts(const FlatDocument& from) {
  constexpr int FirstWithTheseLetters = 29;
  write(ElementId::FontTable, flatFontTable(file_, from.fonts));
  if (!from.face.empty()) writeFonts({.entries = {{.name = from.face, .faceNumber = OnlyFace}}});
  if (file_.version() >= FirstWithTheseLetters) return;
  FontTable stored;
  ReadFontTable(document_, stored);
  fonts_.emplace(std::move(stored));
}

// ---- Objects

void Conversion::writeLevel(ElementId id, FlatObjects objects) {
  // Outlines are copied out before they are erased from the rest. Both lists go to a single call
  // of writeFlatLists, so that no id occurs twice within the level.
  if (objects.empty()) return;
  const auto isOutline = [](const FlatObject& object) { return object.kind == ObjectKindCode::Outline; };
  FlatObjects outlines;
  std::ranges::copy_if(objects, std::back_inserter(outlines), isOutline);
  std::erase_if(objects, isOutline);
  Storage level;
  keep(CreateSubStorage(document_, GetElementName(id), StorageModeCode::MakeOrOpen, level));
  FlatList lists[] = {{ElementId::Objects, std::move(objects)}, {ElementId::OutlinePolygons, std::move(outlines)}};
  keep(writeFlatLists(level, lists));
}

// Place 0 means that there is no chain. The three lists of the document are numbered together,
// while pasteboard and masters are numbered each by itself.
void Conversion::takeSharedObjects(const FlatDocument& from) {
  if (from.sharedObjects == 0) return;
  SharedObjects shared = sharedOut(objects_.readChain(FlatChain::Shared, from.sharedObjects, from.objectBase));
  // The first text among the prototypes gets the face, and this must happen before the list is
  // moved away.
  const auto text = std::ranges::find(shared.prototypes, ObjectKindCode::Text, &FlatObject::kind);
  if (!from.face.empty() && text != shared.prototypes.end()) nameOnlyFace(text->words);
  FlatList lists[] = {{ElementId::OverflowObjects, std::move(shared.overflowing)},
                      {ElementId::Styles, std::move(shared.styles)},
                      {ElementId::StandardObjects, std::move(shared.prototypes)}};
  keep(writeFlatLists(document_, lists));
  writeLevel(ElementId::Pasteboard, std::move(shared.pasteboard));
  writeLevel(ElementId::MasterPage, std::move(shared.masters));
}

// ---- All of it

// With all that defaults files and stylesheets lack.
void Conversion::takePages(const FlatDocument& from) {
  write(ElementId::FrameTable, flatFrameTable(file_, from.frames));
  write(ElementId::EnumedPrinterTable, flatPrinterFonts(file_, from.printerFonts));
  // Pages go before pictures, because reading their objects fills pictureUses, by which
  // convertPictures decides what to copy.
  keep(convertPages(file_, from.pages, objects_, pages_));
  if (from.pictures != 0) keep(convertPictures(file_, from.pictures, objects_.pictureUses(), resources_));
}

FlatRead Conversion::run() {
  const std::optional<FlatDocument> document = readFlatDocument(file_, header_);
  // Nothing has been written to the root at this point.
  if (!document) return {.error = FileError::Damaged};
  makeStorages();
  write(ElementId::Document, document->record);
  write(ElementId::ColorTable, document->colors ? file_.record(FlatRecord::Colors, document->colors)
                                                : convertRecord(FlatRecord::Colors, file_.version(), {}));
  takeFonts(*document);
  takeSharedObjects(*document);
  if (header_.kind == FileKind::Publication) takePages(*document);
  // Written after the last chain, when the shared objects and the pages have taken their slots.
  if (!objects_.embedded().entries.empty()) keep(WriteOleTable(ole_, objects_.embedded(), [](int) { return true; }));
  // The table is stored again after the last story went through the fonts, with whatever they hold
  // by then.
  if (fonts_) writeFonts(fonts_->table());
  keep(writeFileInfo(
      root_,
      {.kind = header_.kind, .state = header_.state, .saveMarker = header_.saveMarker, .version = header_.version}));
  return {error_, file_.isDamaged(), fonts_ && fonts_->isTold()};
}

}  // namespace

// Version 0, a version above LastFlatVersion and a packed file are refused as Damaged before
// anything is written.
FlatRead convertFlatFile(Bytes file, Storage& root) {
  FileInfoHeader header;
  const bool isFlat =
      fileInfoHeaderLayout.read(file, header) && header.version >= 1 && header.version <= LastFlatVersion;
  if (!isFlat || header.state == FileState::Packed) return {.error = FileError::Damaged};
  return Conversion(file, header, root).run();
}

}  // namespace fv
