#include "old_files.h"

#include <algorithm>

#include "model/picture_entries.h"
#include "old_objects.h"
#include "shared/file_header.h"
#include "test_files.h"

namespace fv {
namespace {

// The words that a bitmap had before files of their own were put into publications: its size, then rows from the top.
Record firstBitmap(const Record& file) {
  const int width = number<std::int32_t>(file, 18), height = number<std::int32_t>(file, 22);
  const int bits = number<std::uint16_t>(file, 28);
  const std::size_t stride = std::size_t(width * bits + 31) / 32 * 4,
                    oldStride = std::size_t(width * bits + 15) / 16 * 2;
  ByteWriter to;
  for (int word : {0, 0, width, height, int(oldStride), 1 | bits << 8}) to.u16(std::uint16_t(word));
  to.u32(Address);
  for (int row = height - 1; row >= 0; --row) {
    to.append(part(file, number<std::uint32_t>(file, 10) + std::size_t(row) * stride, oldStride));
  }
  return to.bytes;
}

// ---- The file

class OldFile {
 public:
  OldFile(const Storage& saved, int version) : saved_(saved), streams_(streamsOf(saved)), version_(version) {}
  Record write();

 private:
  // Where something lies in records below version 60, and since then.
  std::uint32_t in(std::uint32_t before, std::uint32_t since) const { return version_ < 60 ? before : since; }
  std::uint32_t here() const { return std::uint32_t(to_.bytes.size()); }
  const Record& stream(const std::string& path) const {
    static const Record nothing;
    const auto found = streams_.find("Document/" + path);
    return found == streams_.end() ? nothing : found->second;
  }
  void add(OldRecord record, const Record& today) { to_.append(oldRecord(record, version_, today)); }
  std::uint32_t addBlock(const Record& bytes);

  std::vector<StoredObject> objects(const std::string& path) const;
  std::uint32_t addObject(const StoredObject& object);
  void addEmbedded(int storage);
  std::uint32_t addChain(const std::vector<StoredObject>& objects, std::uint32_t base);

  std::uint32_t addPage(int slot);
  std::uint32_t addPageTable();
  std::uint32_t addStandardObjects(std::uint32_t base);
  void addFrames();
  std::uint32_t addPictures();
  std::uint32_t addPicture(const std::string& number);
  std::uint32_t addColors();
  std::uint32_t addFonts();
  std::uint32_t addPrinterFonts();
  void addFirstDefaults();
  void addDocument();

  const Storage& saved_;
  const Streams streams_;
  const int version_;
  ByteWriter to_;
  ObjectNumbers numbers_, standardNumbers_;
};

// With its size in front.
std::uint32_t OldFile::addBlock(const Record& bytes) {
  const std::uint32_t place = here();
  to_.u32(std::uint32_t(bytes.size()));
  to_.append(bytes);
  return place;
}

std::vector<StoredObject> OldFile::objects(const std::string& path) const {
  std::vector<StoredObject> objects;
  const Record& ids = stream(path + "ObjectIDs");
  for (std::size_t at = 4; at < ids.size(); at += 4) {
    objects.push_back(takeApart(stream(path + "Object" + std::to_string(number<std::int32_t>(ids, at)))));
  }
  return objects;
}

std::uint32_t OldFile::addObject(const StoredObject& object) {
  const std::uint32_t place = here();
  const bool isFirst = version_ < 33;
  const auto tell = [&](std::uint32_t field) { to_.set(place + field, here() - place); };
  add(OldRecord::ObjectHeader, object.header);
  tell(isFirst ? 47 : in(59, 69));
  const std::uint32_t geometry = here();
  add(recordsOf(object.kind).geometry, object.geometry);
  tell(isFirst ? 55 : in(67, 77));
  add(recordsOf(object.kind).style, object.style);
  if (object.kind == ObjectKindCode::Outline) {
    to_.set(geometry + in(32, 42), here() - place);
    add(OldRecord::OutlinePoints, object.points);
  }
  if (object.kind == ObjectKindCode::Text) {
    to_.set(geometry + in(28, 48), here() - place);
    for (StoryWord word : object.words) to_.u16(word);
  }
  if (object.kind == ObjectKindCode::Ole && !object.isStyle()) addEmbedded(number<std::int16_t>(object.geometry, 108));
  return place;
}

void OldFile::addEmbedded(int storage) {
  const std::string name = "OleData" + std::to_string(storage);
  if (version_ >= 57) {
    Storage document, all, data, image = createCompoundInMemory();
    saved_.openStorage("Document", {.write = false}, document);
    document.openStorage("Ole", {.write = false}, all);
    if (all.openStorage(name, {.write = false}, data) == FileError::None) {
      data.copyTo(image);
      image.setClassId(data.classId());
    }
    Record bytes;
    compoundImage(image, bytes);
    addBlock(bytes);
    return;
  }
  const Record& native = stream("Ole/" + name + "/\1Ole10Native");
  const Record& type = stream("Ole/" + name + "/\1CompObj");
  const Record& picture = stream("Ole/" + name + "/\2OlePres000");
  to_.u32(0x501);
  to_.u32(2);
  addBlock(part(type, 32, number<std::uint32_t>(type, 28)));
  addBlock({});
  addBlock({});
  to_.append(native);
  to_.u32(0x501);
  to_.u32(picture.empty() ? 0 : 5);
  if (picture.empty()) return;
  const Bytes form = asBytes({"METAFILEPICT", 13});
  addBlock({form.begin(), form.end()});
  to_.append(part(picture, 28, 8));
  to_.u32(number<std::uint32_t>(picture, 36) + 8);
  to_.u32(Address);
  to_.u32(Address);
  to_.append(part(picture, 40, picture.size() - 40));
}

// Places in it count from the base. Gives the place of the first object, 0 when there is none.
std::uint32_t OldFile::addChain(const std::vector<StoredObject>& objects, std::uint32_t base) {
  std::uint32_t first = 0, last = 0;
  for (const StoredObject& object : objects) {
    const std::uint32_t place = addObject(object);
    if (last != 0) to_.set(last + in(6, 8), place - base);
    first = first == 0 ? place : first;
    last = place;
  }
  return first;
}

std::vector<StoredObject> joined(std::initializer_list<std::vector<StoredObject>> lists) {
  std::vector<StoredObject> all;
  for (const std::vector<StoredObject>& list : lists) all.insert(all.end(), list.begin(), list.end());
  return all;
}

std::uint32_t OldFile::addStandardObjects(std::uint32_t base) {
  const auto old = [&](std::initializer_list<std::vector<StoredObject>> lists, ObjectNumbers& numbers) {
    return oldObjects(joined(lists), version_, numbers);
  };
  auto pasteboard = old({objects("Pasteboard/Objects/"), objects("Pasteboard/OutlinePolygons/")}, numbers_);
  for (StoredObject& object : pasteboard) object.header[93] |= 1;
  return addChain(joined({old({objects("OverflowObjects/")}, numbers_),
                          old({objects("Styles/"), objects("StandardObjects/")}, standardNumbers_), pasteboard,
                          old({objects("MasterPage/Objects/"), objects("MasterPage/OutlinePolygons/")}, numbers_)}),
                  base);
}

// ---- Pages

std::uint32_t OldFile::addPage(int slot) {
  const std::string path = "Pages/Page" + std::to_string(slot) + "/";
  Record head = stream(path + "Page");
  if (head.empty()) return 0;
  for (int address : {26, 32, 36, 40}) put<std::uint32_t>(head, address, Address);
  const std::uint32_t page = here();
  const auto tell = [&](std::uint32_t field, std::uint32_t place) { to_.set(page + field, place ? place - page : 0); };
  add(OldRecord::ListHead, head);
  tell(in(49, 30), here());
  add(OldRecord::Layout, stream(path + "GuideTable"));
  if (const Record& notes = stream(path + "PostItTable"); !notes.empty()) {
    tell(in(67, 54), here());
    const std::size_t texts = number<std::uint16_t>(head, 30) * std::size_t(32);
    for (std::size_t note = 0; note < texts; note += 32) add(OldRecord::Note, part(notes, note, 32));
    to_.append(part(notes, texts, notes.size() - texts));
  }
  const std::vector<StoredObject> all =
      oldObjects(joined({objects(path + "Objects/"), objects(path + "OutlinePolygons/")}), version_, numbers_, slot);
  const auto outlines = std::ranges::find(all, ObjectKindCode::Outline, &StoredObject::kind);
  tell(in(161, 84), addChain({outlines, all.end()}, page));
  tell(in(147, 68), addChain({all.begin(), outlines}, page));
  return page;
}

std::uint32_t OldFile::addPageTable() {
  const Record& table = stream("Pages/PageTable");
  if (table.empty()) return 0;
  const int slots = number<std::uint16_t>(table, 6);
  std::vector<std::uint32_t> pages;
  for (int slot = 0; slot < slots; ++slot) pages.push_back(addPage(slot));
  const std::uint32_t place = here();
  const Record next = part(table, 44, std::size_t(2) * slots),
               flags = part(table, 44 + std::size_t(2) * slots, next.size());
  if (version_ < 46) {
    Record old(2036);
    put<std::uint16_t>(old, 0, number<std::uint16_t>(table, 0));
    put<std::uint16_t>(old, 4, number<std::uint16_t>(table, 2));
    put<std::uint16_t>(old, 6, number<std::uint16_t>(table, 4));
    std::ranges::copy(next, old.begin() + 10);
    for (int slot = 0; slot < slots; ++slot) put<std::uint32_t>(old, 610 + std::size_t(4) * slot, pages[slot]);
    to_.append(old);
    return place;
  }
  Record old = part(table, 0, 8);
  old.resize(56, 0xCC);
  to_.append(old);
  to_.append(next);
  for (std::uint32_t page : pages) to_.u32(page);
  for (int slot = 0; slot < slots; ++slot) to_.u32(Address);
  to_.append(flags);
  return place;
}

void OldFile::addFrames() {
  const Record& table = stream("FrameTable");
  if (table.empty() || version_ < 30) return;
  add(OldRecord::FrameHead, part(table, 0, 28));
  const std::size_t chains = 28 + std::size_t(1016) * number<std::uint16_t>(table, 12);
  for (std::size_t at = 28; at < chains; at += 1016) {
    Record frame = part(table, at, 1016);
    numbers_.translate(frame, 1002);
    add(OldRecord::Frame, frame);
  }
  for (std::size_t at = chains; at < table.size(); at += 274) add(OldRecord::FrameChain, part(table, at, 274));
}

// ---- Pictures

std::uint32_t OldFile::addPicture(const std::string& index) {
  const Record& saved = stream("Resources/ResourceEntries/ResourceEntry" + index);
  Record entry = part(saved, 0, 2166);
  if (version_ < 41) put<std::uint16_t>(entry, 2, 0);
  const auto type = PictureTypeCode(number<std::uint16_t>(entry, 524));
  const bool isOfClipboard = type == PictureTypeCode::ClipboardBitmap || type == PictureTypeCode::ClipboardMetafile;
  const Record& embedded =
      stream("Resources/EmbeddedFiles/EmbeddedFile" + std::to_string(number<std::int16_t>(entry, 526)));
  const Record& display = stream("Resources/ResourceEntries/DibFile" + index);
  const Record& mask = stream("Resources/ResourceEntries/DibMask" + index);
  const Record& colors = stream("Resources/ResourceEntries/ClrMapTable" + index);
  std::uint32_t data = 0, displayPlace = 0, maskPlace = 0, colorPlace = 0;
  if (!embedded.empty() && (version_ >= 41 || isOfClipboard)) {
    const Record old = version_ < 5 ? firstBitmap(embedded) : embedded;
    put<std::uint32_t>(entry, 528, std::uint32_t(old.size()));
    data = here();
    if (version_ >= 52 || !isOfClipboard) to_.u32(std::uint32_t(old.size()));
    to_.append(old);
  }
  if (!display.empty() && version_ >= 51) displayPlace = addBlock(display);
  if (!display.empty() && version_ >= 41 && version_ < 51) displayPlace = here(), to_.append(display);
  if (!mask.empty() && version_ >= 50) maskPlace = addBlock(mask);
  if (!colors.empty() && version_ >= 55) colorPlace = addBlock(colors);
  put<std::uint32_t>(entry, 2146, colorPlace ? Address : 0);
  const std::uint32_t tail = here();
  add(OldRecord::PictureTail, part(saved, 2166, 28));

  Record old = oldRecord(OldRecord::Picture, version_, entry);
  put<std::uint32_t>(old, in(88, 270), data);
  put<std::uint32_t>(old, in(100, 282), tail);
  put<std::uint32_t>(old, in(280, 834), displayPlace);
  put<std::uint32_t>(old, in(298, 856), maskPlace);
  put<std::uint32_t>(old, in(304, 864), colorPlace);
  const std::uint32_t place = here();
  to_.append(old);
  return place;
}

std::uint32_t OldFile::addPictures() {
  const Record& table = stream("Resources/ResourceTable");
  if (table.empty()) return 0;
  const int room = version_ < 9 ? 50 : 250, first = version_ < 9 ? 202 : 1002;
  Record old(version_ < 9 ? 410 : 2010, 0xCC);
  for (int index = 0; index < room; ++index) {
    const bool isThere = index < number<std::uint16_t>(table, 0) && number<std::uint32_t>(table, 14 + 4 * index) != 0;
    put<std::uint32_t>(old, first + 4 * index, isThere ? addPicture(std::to_string(index)) : 0);
  }
  if (version_ < 9) put<std::uint16_t>(old, 0, number<std::uint16_t>(table, 0));
  put<std::uint16_t>(old, 2002, number<std::uint16_t>(table, 6));

  // An older list stayed in front of it.
  const std::uint32_t place = here();
  to_.append(Record(version_ < 28 ? 0 : version_ < 48 ? 172 : version_ < 60 ? 186 : 0, 0xCC));
  if (version_ < 25) {
    to_.u16(2);
    to_.append(Record(std::size_t(2) * (version_ < 7 ? 102 : 182), 0xCC));
  }
  to_.append(old);
  return place;
}

// ---- Colors and fonts

std::uint32_t OldFile::addColors() {
  Record table = stream("ColorTable");
  if (table.empty()) return 0;
  const std::uint32_t place = here();
  if (table[2 + 3 * 42]) put<std::uint16_t>(table, 0, number<std::uint16_t>(table, 0) - 1);
  table.erase(table.begin() + 128, table.begin() + 170);  // the default color of Web pages
  if (version_ >= 44) {
    for (std::size_t entry = 2; entry < 2522; entry += 42) {  // no color of a library
      if (number<std::uint16_t>(table, entry + 38) == 4) put<std::uint16_t>(table, entry + 38, 1);
      put<std::int16_t>(table, entry + 40, 0);
    }
    to_.append(table);
    return place;
  }
  const int room = version_ < 32 ? 30 : 61;
  to_.append(part(table, 0, 2));
  for (int entry = 0; entry < room; ++entry) {
    Record color = entry < 60 ? part(table, 2 + std::size_t(42) * entry, 34) : Record(34);
    color.resize(36);
    to_.append(color);
  }
  to_.append(Record(8));
  return place;
}

std::uint32_t OldFile::addFonts() {
  const Record& table = stream("FontTable");
  if (table.empty()) return 0;
  const std::uint32_t place = here();
  add(OldRecord::FontHead, part(table, 0, 22));
  for (std::size_t at = 22; at < table.size(); at += 48) {
    Record font = part(table, at, 48);
    if (version_ < 29) {
      std::rotate(font.begin(), font.begin() + 31, font.begin() + 32);
      font[0] = '*';
      std::fill_n(font.begin() + 32, 6, std::uint8_t(0));
      put<std::uint16_t>(font, 40, font[40]);
    }
    to_.append(font);
  }
  return place;
}

std::uint32_t OldFile::addPrinterFonts() {
  const Record& table = stream("EnumedPrinterTable");
  if (table.empty()) return 0;
  const std::uint32_t place = here();
  ByteReader from(table);
  const auto take = [&](std::size_t size) {
    const Bytes taken = from.take(size);
    return Record(taken.begin(), taken.end());
  };
  const Record head = take(58);
  add(OldRecord::PrinterHead, head);
  for (int name : {16, 24, 32}) to_.append(take(number<std::uint32_t>(head, name)));
  std::uint32_t metrics = 0;
  for (int printer = 0; printer < number<std::uint16_t>(head, 36); ++printer) {
    const Record entry = take(44);
    metrics += number<std::uint32_t>(entry, 36);
    add(OldRecord::PrinterFont, entry);
  }
  while (metrics-- > 0) add(OldRecord::PrinterMetrics, take(115));
  return place;
}

// ---- The whole

void OldFile::addFirstDefaults() {
  const std::uint32_t head = here();
  to_.append(Record(8));
  to_.set(head, addStandardObjects(head + 8));
  to_.append(part(stream("FontTable"), 22, 32));  // a face name
  to_.set(head + 4, addColors());
}

void OldFile::addDocument() {
  const Record& document = stream("Document");
  const std::uint32_t place = here();
  to_.append(Record(in(65, 88)));
  addFrames();

  Record flat(88, 0xCC);
  put<std::uint16_t>(flat, 0, number<std::uint16_t>(document, 0));
  put<std::uint32_t>(flat, 6, addPageTable());
  put<std::uint32_t>(flat, 24, addStandardObjects(version_ < 60 ? 512 : 64));
  put<std::uint32_t>(flat, 32, addPictures());
  put<std::uint16_t>(flat, 36, number<std::uint16_t>(document, 14));
  put<std::uint16_t>(flat, 46, number<std::uint16_t>(document, 24));
  put<std::uint32_t>(flat, 52, addColors());
  put<std::uint32_t>(flat, 60, addFonts());
  put<std::uint32_t>(flat, 68, addPrinterFonts());
  if (version_ >= 60) {
    std::ranges::copy(flat, to_.bytes.begin() + place);
    return;
  }
  // Three blocks, each of which names the next.
  Record first(65, 0xCC);
  if (version_ >= 47) std::copy_n(flat.begin() + 46, 2, first.begin());
  std::copy_n(flat.begin(), 12, first.begin() + 13);
  std::copy_n(flat.begin() + 16, 30, first.begin() + 27);
  put<std::uint32_t>(first, 61, here());
  std::ranges::copy(first, to_.bytes.begin() + place);
  to_.append(part(flat, 48, 8));
  to_.u32(Address);
  to_.u32(here() + 4);
  to_.append(Record(8, 0xCC));
  to_.append(part(flat, 56, 16));
  to_.append(Record(8, 0xCC));
}

Record OldFile::write() {
  Record head = streams_.at("FileInfo");
  const bool isDefaults = FileKind(number<std::uint16_t>(head, 2)) == FileKind::Defaults;
  head.resize(in(512, 64), 0xCC);
  put<std::uint32_t>(head, 22, isDefaults ? 0 : std::uint32_t(head.size()));
  put<std::int16_t>(head, 26, std::int16_t(version_));
  to_.append(head);
  if (isDefaults && version_ < 62) {
    addFirstDefaults();
  } else {
    addDocument();
  }
  return std::move(to_.bytes);
}

}  // namespace

std::vector<std::uint8_t> oldFileOf(const Storage& saved, int version) { return OldFile(saved, version).write(); }

}  // namespace fv
