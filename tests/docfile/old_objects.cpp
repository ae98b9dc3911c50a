#include "old_objects.h"

#include <algorithm>
#include <set>

#include "model/objects/object_flags.h"
#include "text/stories/story_codes.h"

namespace fv {

Record part(const Record& record, std::size_t from, std::size_t size) {
  const Bytes taken = ByteReader(record, from).take(size);
  return {taken.begin(), taken.end()};
}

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
  const bool isText = object.kind == ObjectKindCode::Text;  // whose style comes first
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

void ObjectNumbers::translate(Record& record, std::size_t at) {
  const auto id = number<std::int32_t>(record, at);
  if (id > 0) put<std::int32_t>(record, at, byId.try_emplace(id, std::int32_t(byId.size() + 1)).first->second);
}

namespace {

// ---- Words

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

// The page number could be shown from the beginning, dates and the like since version 60.
std::vector<StoryWord> oldField(StoryWord length, StoryWord list, int kind, int version) {
  static const std::map<int, int> kinds{{0, 0}, {1, 2}, {2, 1}, {3, 4}, {5, 5}, {6, 6}, {7, 7}, {8, 8}};
  const auto old = kinds.find(kind);
  if (list != 0 || old == kinds.end() || (version < 60 && kind != 0)) return {};
  if (version < 60) return {codeWord(int(StoryCode::Field), 1), length};
  return {codeWord(int(StoryCode::Field), 3), length, 0, StoryWord(old->second)};
}

void makeOld(std::vector<StoryWord>& item, int version) {
  if (isCodeWord(item[0])) {
    const StoryCode code = codeOf(item[0]);
    if (code == StoryCode::Hyperlink) item.clear();
    if (code == StoryCode::Field) item = oldField(item[1], item[2], item[3] & 0xFF, version);
    if (code == StoryCode::Pattern && version < 26) item[1] = StoryWord(oldPattern(item[1]));
    const bool isAngle = code == StoryCode::Rotation || code == StoryCode::Slant;
    if (isAngle && version < 49) item[1] = StoryWord(std::int16_t(item[1]) / 10);
  } else if ((item[0] & 0xC000) == 0) {
    const int letter = oldLetter(item[0] & 0xFF, version);
    item[0] = StoryWord((item[0] & 0xFF00) | letter);
    if (letter == 0) item.clear();
  }
}

std::vector<StoryWord> oldWords(const StoredObject& text, int version) {
  std::vector<StoryWord> old;
  const bool continues = number<std::uint32_t>(text.style, 68) & FrameFlags::Continues;
  if (continues && version < 60) old = {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::StoryStart)};
  const std::vector<StoryWord>& words = text.words;
  for (std::size_t at = 0, next; at < words.size(); at = next) {
    next = std::min(at + std::size_t(itemLength(words[at])), words.size());
    std::vector<StoryWord> item(words.begin() + std::ptrdiff_t(at), words.begin() + std::ptrdiff_t(next));
    makeOld(item, version);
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

// ---- Values

void makeOldText(StoredObject& text, int version, int slot) {
  text.words = oldWords(text, version);
  for (int count : {40, 42}) put<std::int16_t>(text.geometry, count, std::int16_t(text.words.size()));
  for (int address : {44, 94, 98, 110, 112}) put<std::uint32_t>(text.geometry, address, Address);
  Record& style = text.style;
  if (version < 60 && number<std::int16_t>(style, 36) == 1) {  // room above as a length, not as a share of the size
    put<std::int16_t>(style, 34, std::int16_t(number<std::int32_t>(style, 26) * 100 / sizeOf(text.words)));
  }
  if (version < 46) put<std::int16_t>(style, 20, std::int16_t(slot));
  if (version < 40) put<std::uint32_t>(style, 68, number<std::uint8_t>(style, 68));  // flags
  if (version < 39) put<std::int32_t>(style, 26, 0);
  if (version < 30) put<std::int32_t>(style, 64, NoFramePage.value);
  if (version < 25) {
    put<std::uint64_t>(style, 54, 0);  // the texts before and behind it
    put<std::int16_t>(style, 34, 0);
  }
}

void makeOld(StoredObject& object, int version, int slot) {
  const ObjectRecords& records = recordsOf(object.kind);
  for (int address : {4, 12, 65, 73, 81, 85, 89}) put<std::uint32_t>(object.header, address, Address);
  if (version < 49 && records.rotation >= 0) {  // in tenths of a degree
    Record& turned = object.kind == ObjectKindCode::Outline ? object.geometry : object.style;
    put<std::int32_t>(turned, records.rotation, number<std::int32_t>(turned, records.rotation) / 10);
  }
  for (int pattern : records.patterns) {
    const int value = number<std::int16_t>(object.style, pattern);
    if (version < 26) put<std::int16_t>(object.style, pattern, std::int16_t(oldPattern(value)));
  }
  const bool hasOwnColors = object.kind == ObjectKindCode::Picture && number<ColorValue>(object.style, 8) == OwnColors;
  if (version < 36 && hasOwnColors) put<ColorValue>(object.style, 8, BlackValue);
  if (object.kind == ObjectKindCode::Ole) {  // streams that only compound files have
    for (int unused : {62, 66, 70, 74, 110}) put<std::uint32_t>(object.geometry, unused, 0);
  }
  if (object.kind == ObjectKindCode::Outline) {
    const int points = number<std::int32_t>(object.points, 804);
    put<std::int32_t>(object.points, 804, std::min(points, version < 60 ? 50 : 100));
  }
  if (object.kind == ObjectKindCode::Text) makeOldText(object, version, slot);
}

// ---- What there was

// The boxes that hold line and fill of pictures were made when there was something to see.
bool isKnownShape(const StoredObject& shape, int version) {
  const bool isFrame = number<std::int32_t>(shape.geometry, 64) > 0;
  const bool isOfPicture = number<std::int32_t>(shape.geometry, 68) != 0;
  const bool hasLine = number<std::int16_t>(shape.style, 8) != 0;
  const bool hasFill = PatternCode(number<std::int16_t>(shape.style, 22)) != PatternCode::None;
  return version >= (isFrame ? 30 : 1) && (!isOfPicture || (version >= 31 && (hasLine || hasFill)));
}

bool isKnown(const StoredObject& object, int version) {
  switch (object.kind) {
    case ObjectKindCode::Group:
      return version >= 60;
    case ObjectKindCode::Ole:
      return object.isStyle() || number<std::int16_t>(object.geometry, 108) >= 0;  // its storage
    case ObjectKindCode::Text:
      return version >= 38 || !(number<std::uint32_t>(object.style, 68) & FrameFlags::Overflow);
    case ObjectKindCode::Box:
    case ObjectKindCode::RoundedBox:
    case ObjectKindCode::Oval:
      return isKnownShape(object, version);
    default:
      return true;
  }
}

}  // namespace

std::vector<StoredObject> oldObjects(std::vector<StoredObject> objects, int version, ObjectNumbers& numbers, int slot) {
  std::set<std::int32_t> left;  // out
  const auto isLeft = [&](const Record& record, std::size_t at) {
    return left.contains(number<std::int32_t>(record, at));
  };
  const auto hasLongName = [&](const StoredObject& object) { return version < 33 && object.header[22 + 12] != 0; };
  std::erase_if(objects, [&](const StoredObject& object) {
    const bool known = isKnown(object, version) && !(object.isStyle() && hasLongName(object)) &&
                       !(object.kind == ObjectKindCode::Outline && isLeft(object.style, 0));
    if (!known) left.insert(number<std::int32_t>(object.header, 0));
    return !known;
  });
  for (StoredObject& object : objects) {
    const ObjectRecords& records = recordsOf(object.kind);
    const auto refer = [&](Record& record, std::size_t at) {
      if (isLeft(record, at)) put<std::int32_t>(record, at, 0);
      numbers.translate(record, at);
    };
    numbers.translate(object.header, 0);
    refer(object.header, 97);  // its group
    if (hasLongName(object)) object.header[22] = 0;
    if (records.box >= 0) refer(object.style, std::size_t(records.box));
    if (records.geometry == OldRecord::ShapeGeometry) refer(object.geometry, 68);
    if (object.kind == ObjectKindCode::Outline) refer(object.style, 0);
    if (object.kind == ObjectKindCode::Text) refer(object.style, 54), refer(object.style, 58);
    makeOld(object, version, slot);
  }
  return objects;
}

}  // namespace fv
