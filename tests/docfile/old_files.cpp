#include "old_files.h"

#include <algorithm>
#include <set>

#include "model/objects/object_flags.h"
#include "model/objects/objects.h"
#include "old_records.h"
#include "shared/file_header.h"
#include "test_files.h"
#include "text/stories/story_codes.h"

namespace fv {
namespace {

using Record = std::vector<std::uint8_t>;

// Where old records have addresses they are full of something.
constexpr std::uint32_t Address = 0x0041A730;

template <class T>
T number(const Record& record, std::size_t at) {
  return ByteReader(record, at).get<T>();
}
template <class T>
void put(Record& record, std::size_t at, std::type_identity_t<T> value) {
  if (at + sizeof(T) <= record.size()) stored::storeNumber(&record[at], value);
}
Record part(const Record& record, std::size_t from, std::size_t size) {
  const Bytes taken = ByteReader(record, from).take(size);
  return {taken.begin(), taken.end()};
}

// ---- Objects as they are today

struct StoredObject {
  ObjectKindCode kind{};
  Record header, geometry, style;
  Record points;                 // of an outline
  std::vector<StoryWord> words;  // of a text

  int id() const { return number<std::int32_t>(header, 0); }
  bool isStyle() const { return header[17] & 0x80; }
};

struct ObjectRecords {
  ObjectKindCode kind;
  OldRecord geometry;
  std::size_t geometrySize;
  OldRecord style;
  std::size_t styleSize;
  int rotation;  // its place, in the geometry of outlines and in the style of the others
  std::vector<int> patterns = {};
  int box = -1;  // where the style names the one that holds line and fill
};
const ObjectRecords& recordsOf(ObjectKindCode kind) {
  static const ObjectRecords all[] = {
      {ObjectKindCode::Line, OldRecord::LineGeometry, 16, OldRecord::LineStyle, 36, 24, {12}},
      {ObjectKindCode::Box, OldRecord::ShapeGeometry, 86, OldRecord::ShapeStyle, 102, 86, {14, 22}},
      {ObjectKindCode::RoundedBox, OldRecord::ShapeGeometry, 86, OldRecord::ShapeStyle, 102, 86, {14, 22}},
      {ObjectKindCode::Oval, OldRecord::ShapeGeometry, 86, OldRecord::ShapeStyle, 102, 86, {14, 22}},
      {ObjectKindCode::Picture, OldRecord::PictureGeometry, 102, OldRecord::PictureStyle, 44, 12, {}, 32},
      {ObjectKindCode::Outline, OldRecord::OutlineGeometry, 46, OldRecord::OutlineStyle, 20, 24},
      {ObjectKindCode::Ole, OldRecord::EmbeddedGeometry, 124, OldRecord::EmbeddedStyle, 46, 22, {}, 14},
      {ObjectKindCode::Text, OldRecord::TextGeometry, 120, OldRecord::TextStyle, 74, -1, {50}},
      {ObjectKindCode::Group, OldRecord::GroupGeometry, 54, OldRecord::GroupStyle, 46, -1}};
  return *std::ranges::find(all, kind, &ObjectRecords::kind);
}

StoredObject takeApart(const Record& stream) {
  StoredObject object{.kind = ObjectKindCode(number<std::uint16_t>(stream, 16) & 0x7FFF)};
  const ObjectRecords& records = recordsOf(object.kind);
  const bool isText = object.kind == ObjectKindCode::Text;
  object.header = part(stream, 0, 119);
  object.geometry = part(stream, 119 + (isText ? records.styleSize : 0), records.geometrySize);
  object.style = part(stream, 119 + (isText ? 0 : records.geometrySize), records.styleSize);
  std::size_t behind = 119 + records.geometrySize + records.styleSize;
  if (object.kind == ObjectKindCode::Outline) object.points = part(stream, behind, 808);
  if (isText) {
    for (int line : {94, 98}) behind += number<std::uint32_t>(object.geometry, line) ? 42 : 0;
    if (number<std::uint32_t>(object.geometry, 112)) behind += 4 * number<std::uint16_t>(object.geometry, 110);
    ByteReader from(stream, behind);
    object.words.resize(number<std::uint16_t>(object.geometry, 42));
    for (StoryWord& word : object.words) word = from.u16();
  }
  return object;
}

// ---- Values that had another meaning

int oldPattern(int pattern) {
  static const std::map<int, int> before{{800, 160}, {100, 200}, {200, 300}, {300, 400}, {400, 500}, {700, 600}};
  const auto found = before.find(pattern);
  return found == before.end() ? 0 : found->second;
}

// 0: that version had no such letter.
int oldLetter(int letter, int version) {
  if (letter == 0xA0 && version < 49) return 0;
  if (version >= 29) return letter;
  static constexpr std::uint8_t Moved[] = {147, 148, 150, 134, 135, 149, 153, 141, 142, 143, 144};
  if (const auto* found = std::ranges::find(Moved, letter); found != std::end(Moved)) return 128 + int(found - Moved);
  return letter >= 128 && letter <= 138 ? 0 : letter;
}

// What stood there for a field: its page number from the beginning, dates and the like since version 60.
std::vector<StoryWord> oldField(StoryWord length, StoryWord list, int kind, int version) {
  static const std::map<int, int> kinds{{0, 0}, {1, 2}, {2, 1}, {3, 4}, {5, 5}, {6, 6}, {7, 7}, {8, 8}};
  const auto old = kinds.find(kind);
  if (list != 0 || old == kinds.end() || (version < 60 && kind != 0)) return {};
  if (version < 60) return {codeWord(int(StoryCode::Field), 1), length};
  return {codeWord(int(StoryCode::Field), 3), length, 0, StoryWord(old->second)};
}

std::vector<StoryWord> oldWords(const std::vector<StoryWord>& words, int version) {
  std::vector<StoryWord> old;
  for (std::size_t at = 0, length; at < words.size(); at += length) {
    length = itemLength(words[at]);
    std::vector<StoryWord> item(words.begin() + at, words.begin() + std::min(at + length, words.size()));
    if (isCodeWord(item[0])) {
      switch (StoryCode(codeNumber(item[0]))) {
        case StoryCode::Hyperlink:
          item.clear();
          break;
        case StoryCode::Field:
          item = oldField(item[1], item[2], item[3] & 0xFF, version);
          break;
        case StoryCode::Pattern:
          item[1] = version < 26 ? oldPattern(item[1]) : item[1];
          break;
        case StoryCode::Rotation:
        case StoryCode::Slant:
          item[1] = version < 49 ? std::int16_t(item[1]) / 10 : item[1];
          break;
        default:
          break;
      }
    } else if ((item[0] & 0xC000) == 0) {
      const int letter = oldLetter(item[0] & 0xFF, version);
      item[0] = StoryWord((item[0] & 0xFF00) | letter);
      if (letter == 0) item.clear();
    }
    old.insert(old.end(), item.begin(), item.end());
  }
  return old;
}

int sizeOf(const std::vector<StoryWord>& words) {
  for (std::size_t at = 0; at < words.size() && words[at] != StoryWords::TextStart; at += itemLength(words[at])) {
    if (words[at] == codeWord(int(StoryCode::Size), 1)) return words[at + 1];
  }
  return 200;
}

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

// Objects are numbered as they come, so that the same content always gives the same bytes.
struct Numbers {
  std::map<std::int32_t, std::int32_t> byId;

  void translate(Record& record, std::size_t at) {
    const auto id = number<std::int32_t>(record, at);
    if (id > 0) put<std::int32_t>(record, at, byId.try_emplace(id, std::int32_t(byId.size() + 1)).first->second);
  }
};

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
  void makeOld(StoredObject& object, int slot) const;
  std::vector<StoredObject> known(std::vector<StoredObject> objects, Numbers& numbers) const;
  std::uint32_t addObject(const StoredObject& object);
  void addEmbedded(int storage);
  std::uint32_t addChain(std::vector<StoredObject> objects, std::uint32_t base, int slot = 0);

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
  Numbers numbers_, standardNumbers_;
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

void OldFile::makeOld(StoredObject& object, int slot) const {
  const ObjectRecords& records = recordsOf(object.kind);
  for (int address : {4, 12, 65, 73, 81, 85, 89}) put<std::uint32_t>(object.header, address, Address);
  if (version_ < 49 && records.rotation >= 0) {
    Record& turned = object.kind == ObjectKindCode::Outline ? object.geometry : object.style;
    put<std::int32_t>(turned, records.rotation, number<std::int32_t>(turned, records.rotation) / 10);
  }
  for (int pattern : records.patterns) {
    if (version_ < 26)
      put<std::int16_t>(object.style, pattern, oldPattern(number<std::int16_t>(object.style, pattern)));
  }
  if (object.kind == ObjectKindCode::Picture && version_ < 36 && number<std::int32_t>(object.style, 8) == -3) {
    put<std::int32_t>(object.style, 8, 0);
  }
  if (object.kind == ObjectKindCode::Ole) {
    for (int unused : {62, 66, 70, 74, 110}) put<std::uint32_t>(object.geometry, unused, 0);
  }
  if (object.kind == ObjectKindCode::Outline) {
    put<std::int32_t>(object.points, 804, std::min<int>(number<std::int32_t>(object.points, 804), in(50, 100)));
  }
  if (object.kind != ObjectKindCode::Text) return;
  object.words = oldWords(object.words, version_);
  if (version_ < 60 && number<std::uint32_t>(object.style, 68) & FrameFlags::Continues) {
    object.words.insert(object.words.begin(), {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::StoryStart)});
  }
  for (int count : {40, 42}) put<std::int16_t>(object.geometry, count, std::int16_t(object.words.size()));
  for (int address : {44, 94, 98, 110, 112}) put<std::uint32_t>(object.geometry, address, Address);
  if (version_ < 60 && number<std::int16_t>(object.style, 36) == 1) {  // a length, in place of a share of the size
    put<std::int16_t>(object.style, 34,
                      std::int16_t(number<std::int32_t>(object.style, 26) * 100 / sizeOf(object.words)));
  }
  if (version_ < 46) put<std::int16_t>(object.style, 20, std::int16_t(slot));
  if (version_ < 40) put<std::uint32_t>(object.style, 68, number<std::uint8_t>(object.style, 68));
  if (version_ < 39) put<std::int32_t>(object.style, 26, 0);
  if (version_ < 30) put<std::int32_t>(object.style, 64, -300);
  if (version_ < 25) {  // neither a chain nor room above
    put<std::uint64_t>(object.style, 54, 0);
    put<std::int16_t>(object.style, 34, 0);
  }
}

// Groups came with version 60, frames with 30, texts beyond their frames with 38; the boxes that hold line and fill of
// pictures were made when there was something to see.
std::vector<StoredObject> OldFile::known(std::vector<StoredObject> objects, Numbers& numbers) const {
  std::set<int> left;
  const auto hasLongName = [&](const StoredObject& object) { return version_ < 33 && object.header[22 + 12] != 0; };
  const auto isUnknown = [&](const StoredObject& object) {
    if (object.isStyle() && hasLongName(object)) return true;
    if (object.kind == ObjectKindCode::Group) return version_ < 60;
    if (object.kind == ObjectKindCode::Ole) return !object.isStyle() && number<std::int16_t>(object.geometry, 108) < 0;
    if (object.kind == ObjectKindCode::Outline) return left.contains(number<std::int32_t>(object.style, 0));
    if (object.kind == ObjectKindCode::Text) {
      return version_ < 38 && (number<std::uint32_t>(object.style, 68) & FrameFlags::Overflow) != 0;
    }
    if (recordsOf(object.kind).geometry != OldRecord::ShapeGeometry) return false;
    const bool isFrame = number<std::int32_t>(object.geometry, 64) > 0;
    const bool isOfPicture = number<std::int32_t>(object.geometry, 68) != 0;
    const bool isSeen = number<std::int16_t>(object.style, 8) != 0 || number<std::int16_t>(object.style, 22) != 700;
    return (isFrame && version_ < 30) || (isOfPicture && (!isSeen || version_ < 31));
  };
  for (const StoredObject& object : objects) {
    if (isUnknown(object)) left.insert(object.id());
  }
  std::erase_if(objects, [&](const StoredObject& object) { return left.contains(object.id()); });
  for (StoredObject& object : objects) {
    const ObjectRecords& records = recordsOf(object.kind);
    const auto forget = [&](Record& record, int at) {
      if (left.contains(number<std::int32_t>(record, at))) put<std::int32_t>(record, at, 0);
    };
    forget(object.header, 97);
    if (hasLongName(object)) object.header[22] = 0;
    if (records.box >= 0) forget(object.style, records.box);
    for (int id : {0, 97}) numbers.translate(object.header, id);
    if (records.geometry == OldRecord::ShapeGeometry) numbers.translate(object.geometry, 68);
    if (records.box >= 0) numbers.translate(object.style, records.box);
    if (object.kind == ObjectKindCode::Outline) numbers.translate(object.style, 0);
    if (object.kind == ObjectKindCode::Text) numbers.translate(object.style, 54), numbers.translate(object.style, 58);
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
std::uint32_t OldFile::addChain(std::vector<StoredObject> objects, std::uint32_t base, int slot) {
  std::uint32_t first = 0, last = 0;
  for (StoredObject& object : objects) {
    makeOld(object, slot);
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
  std::vector<StoredObject> pasteboard =
      joined({objects("Pasteboard/Objects/"), objects("Pasteboard/OutlinePolygons/")});
  for (StoredObject& object : pasteboard) object.header[93] |= 1;
  return addChain(
      joined({known(objects("OverflowObjects/"), numbers_),
              known(joined({objects("Styles/"), objects("StandardObjects/")}), standardNumbers_),
              known(pasteboard, numbers_),
              known(joined({objects("MasterPage/Objects/"), objects("MasterPage/OutlinePolygons/")}), numbers_)}),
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
  std::vector<StoredObject> all =
      known(joined({objects(path + "Objects/"), objects(path + "OutlinePolygons/")}), numbers_);
  const auto outlines = std::ranges::find(all, ObjectKindCode::Outline, &StoredObject::kind);
  tell(in(161, 84), addChain({outlines, all.end()}, page, slot));
  tell(in(147, 68), addChain({all.begin(), outlines}, page, slot));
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
  const int type = number<std::uint16_t>(entry, 524);
  const Record& embedded =
      stream("Resources/EmbeddedFiles/EmbeddedFile" + std::to_string(number<std::int16_t>(entry, 526)));
  const Record& display = stream("Resources/ResourceEntries/DibFile" + index);
  const Record& mask = stream("Resources/ResourceEntries/DibMask" + index);
  const Record& colors = stream("Resources/ResourceEntries/ClrMapTable" + index);
  std::uint32_t data = 0, displayPlace = 0, maskPlace = 0, colorPlace = 0;
  if (!embedded.empty() && (version_ >= 41 || type == 104 || type == 110)) {
    const Record old = version_ < 5 ? firstBitmap(embedded) : embedded;
    put<std::uint32_t>(entry, 528, std::uint32_t(old.size()));
    data = here();
    if (version_ >= 52 || (type != 104 && type != 110)) to_.u32(std::uint32_t(old.size()));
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
    for (std::size_t entry = 2; version_ < 93 && entry < 2522; entry += 42) {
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
