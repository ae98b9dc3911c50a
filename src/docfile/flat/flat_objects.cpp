/*
 * Reads objects from chains linked by places in the file, and writes them as lists with one stream
 * for each object. readChain follows the links and gives each header to readObject, which joins it
 * with geometry, style and, for outlines, points to one record. The words of a text stay apart
 * until streamOf appends them. Picture uses and embedded slots add up in the reader over several
 * chains, so they are complete after the last one. writeFlatLists then makes the ids unique and
 * stores the lists.
 */
#include "docfile/flat/flat_objects.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "docfile/flat/flat_embedded.h"
#include "model/objects/object_flags.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

namespace {

// The highest bit of the kind word marks a style: 0x8003 is kind 3 with isStyle set. Objects whose
// whole word is 400 are passed over without being noted as damage.
constexpr std::uint16_t StyleMark = 0x8000, OldPolygonKind = 400;

// ---- What records say of other places, all of which count from the object

struct Header {
  std::int32_t id = 0;
  // The exception among the places: it counts from the base given to readChain, not from the
  // object. 0 ends the chain.
  std::uint32_t next = 0;
  std::uint16_t kindWord = 0;
  std::uint32_t geometryAt = 0;
  std::uint32_t styleAt = 0;
  std::uint16_t flags = 0;
};
// Has a name because streamOf writes the flags back there, in a record that starts with the
// header.
constexpr std::size_t FlagsAt = 93;
constexpr auto headerLayout =
    layout<Header>(105, field(0, &Header::id), field(8, &Header::next), field(16, &Header::kindWord),
                   field(69, &Header::geometryAt), field(77, &Header::styleAt), field(FlagsAt, &Header::flags));

struct Story {
  std::uint16_t wordCount = 0;
  std::uint32_t wordsAt = 0;
};
// Read from the geometry of a text, and patched again by streamOf at the end of the joined record.
constexpr auto storyLayout = layout<Story>(120, field(42, &Story::wordCount), field(48, &Story::wordsAt));
constexpr std::size_t FrameFlagsAt = 68;  // in the attributes of a text

constexpr std::size_t PointsAt = 42;  // in the geometry of an outline

// Copies of its picture are not taken over: its data brings one.
struct Embedded {
  std::int16_t slot = -1;
};
constexpr auto embeddedLayout =
    layout<Embedded>(124, written<std::uint64_t>(62, 0), written<std::uint64_t>(70, 0), field(108, &Embedded::slot));

constexpr std::size_t PictureEntryAt = 100;

struct Records {
  FlatRecord geometry, style;
};
// The kind comes straight from the file and may be no known value. Such a value, like None and
// Frame, yields nothing, and readObject then drops the object.
std::optional<Records> recordsOf(ObjectKindCode kind) {
  switch (kind) {
    case ObjectKindCode::Line:
      return Records{FlatRecord::Line, FlatRecord::LineStyle};
    case ObjectKindCode::Box:
    case ObjectKindCode::RoundedBox:
    case ObjectKindCode::Oval:
      return Records{FlatRecord::Shape, FlatRecord::ShapeStyle};
    case ObjectKindCode::Outline:
      return Records{FlatRecord::Outline, FlatRecord::OutlineStyle};
    case ObjectKindCode::Ole:
      return Records{FlatRecord::Embedded, FlatRecord::EmbeddedStyle};
    case ObjectKindCode::Text:
      return Records{FlatRecord::Text, FlatRecord::TextStyle};
    case ObjectKindCode::Picture:
      return Records{FlatRecord::Picture, FlatRecord::PictureStyle};
    case ObjectKindCode::Group:
      return Records{FlatRecord::Group, FlatRecord::GroupStyle};
    case ObjectKindCode::None:
    case ObjectKindCode::Frame:
      break;
  }
  return std::nullopt;
}

}  // namespace

// ---- Reading

struct FlatObjectReader::Place {
  std::uint64_t object;
  std::uint64_t behind;  // its records
};

// Keeps what was read up to a break in the chain. An object that can't be read is left out and
// noted, but the chain goes on, since its header still names the next one.
FlatObjects FlatObjectReader::readChain(FlatChain chain, std::uint64_t first, std::uint64_t base) {
  FlatObjects objects;
  std::unordered_set<std::uint64_t> seen;
  for (std::uint64_t place = first; place != 0;) {
    const std::vector<std::uint8_t> bytes = file_.record(FlatRecord::Header, place);
    Header header;
    // A place that was visited before ends the chain; without this a link backwards would loop
    // forever.
    if (!seen.insert(place).second || !headerLayout.read(bytes, header)) {
      file_.noteDamage();
      break;
    }
    if (header.kindWord != OldPolygonKind) {
      std::optional<FlatObject> object = readObject(chain, place, bytes);
      if (object) {
        objects.push_back(std::move(*object));
      } else {
        file_.noteDamage();
      }
    }
    // With a base of 1000 and a next of 250 the following object is at 1250.
    place = header.next ? base + header.next : 0;
  }
  return objects;
}

std::optional<FlatObject> FlatObjectReader::readObject(FlatChain chain, std::uint64_t at, Bytes headerBytes) {
  Header header;
  headerLayout.read(headerBytes, header);
  FlatObject object{.kind = ObjectKindCode(header.kindWord & ~StyleMark),
                    .id = header.id,
                    .isStyle = bool(header.kindWord & StyleMark),
                    .flags = header.flags};
  // In the shared chain an overflowing text can pass this test as well, so sharedOut has to ask
  // for overflows before isStandard.
  object.isStandard = chain == FlatChain::Shared && object.kind != ObjectKindCode::Outline &&
                      !(object.flags & (OnPasteboard | ObjectFlags::MasterSides));
  const std::optional<Records> kinds = recordsOf(object.kind);
  if (!kinds) return std::nullopt;
  const std::uint64_t geometryAt = at + header.geometryAt, styleAt = at + header.styleAt;
  std::vector<std::uint8_t> geometry = file_.record(kinds->geometry, geometryAt, headerBytes);
  const std::vector<std::uint8_t> style = file_.record(kinds->style, styleAt, geometry);
  if (geometry.empty() || style.empty()) return std::nullopt;
  // The farther of both ends, with the sizes that the file's version has. With geometry at 500 of
  // 40 bytes and style at 540 of 30 it is 570. Words and embedded data are looked for there.
  const Place place{at, std::max(geometryAt + flatSize(kinds->geometry, file_.version()),
                                 styleAt + flatSize(kinds->style, file_.version()))};

  const bool isText = object.kind == ObjectKindCode::Text;
  if (isText) {
    object.words = wordsOf(place, geometry);
    object.overflows = ByteReader(style, FrameFlagsAt).u32() & FrameFlags::Overflow;
  }
  // Prototypes and styles show nothing.
  if (object.kind == ObjectKindCode::Picture && !object.isStandard) countPicture(geometry);
  if (object.kind == ObjectKindCode::Ole) {
    // Prototypes and styles get slot -1 and take no data. The slot has to be in the geometry
    // before the records are joined below.
    const int slot = object.isStandard || object.isStyle ? -1 : takeEmbedded(place);
    embeddedLayout.patch(geometry, {.slot = std::int16_t(slot)});
  }
  // Header, geometry, style is the order, but a text has its geometry last. streamOf depends on
  // that: it finds the story's fields in the last bytes of the record and puts the words right
  // behind.
  ByteWriter records{{headerBytes.begin(), headerBytes.end()}};
  records.append(isText ? style : geometry);
  records.append(isText ? geometry : style);
  if (object.kind == ObjectKindCode::Outline) {
    // The place of the points counts from the object, like those of geometry and style. An outline
    // without points is dropped.
    const std::uint32_t pointsAt = ByteReader(geometry, PointsAt).u32();
    const std::vector<std::uint8_t> points = file_.record(FlatRecord::OutlinePoints, at + pointsAt);
    if (points.empty()) return std::nullopt;
    records.append(points);
  }
  object.records = std::move(records.bytes);
  return object;
}

// Where no story begins at the place that is named, the words are behind the records.
std::vector<StoryWord> FlatObjectReader::wordsOf(const Place& place, Bytes geometry) {
  Story story;
  storyLayout.read(geometry, story);
  const std::uint64_t named = place.object + story.wordsAt;
  const bool begins = story.wordsAt != 0 && file_.wordAt(named) == StoryWords::StoryStart;
  // Fewer bytes than asked for may come, and the words follow what came: of 100 words, 150 bytes
  // give 75. streamOf stores the real number later.
  const Bytes bytes = file_.takeSome(begins ? named : place.behind, 2 * std::uint64_t(story.wordCount));
  std::vector<StoryWord> words(bytes.size() / 2);
  ByteReader from(bytes);
  for (StoryWord& word : words) word = from.u16();
  if (fonts_) fonts_->convertStory(words);
  return words;
}

// A negative number names no entry. The counts grow up to the highest entry seen: entry 4 in an
// empty list makes five counts, of which the last becomes 1.
void FlatObjectReader::countPicture(Bytes geometry) {
  const int entry = ByteReader(geometry, PictureEntryAt).i16();
  if (entry < 0) return;
  if (std::size_t(entry) >= pictureUses_.size()) pictureUses_.resize(std::size_t(entry) + 1);
  ++pictureUses_[std::size_t(entry)];
}

// Its slot; none when its data can't be read. It keeps its place on the page then.
int FlatObjectReader::takeEmbedded(const Place& place) {
  // The slot is taken first because it names the storage for the data. When the data fails, both
  // are undone: the storage is closed and dropped, and the entry is emptied.
  const int slot = AddSlotEntry(embedded_, 0);
  if (slot < 0) return slot;
  Storage data;
  FileError error = CreateSubStorage(ole_, GetElementName(ElementId::OleData, slot), StorageModeCode::Replace, data);
  if (error == FileError::None) error = convertEmbedded(file_, place.behind, data);
  if (error == FileError::None) return slot;
  file_.noteDamage();
  data.close();
  dropElement(ole_, ElementId::OleData, slot);
  embedded_.entries[std::size_t(slot)].reset();
  return -1;
}

// ---- Writing

static std::vector<std::uint8_t> streamOf(const FlatObject& object) {
  // Works on a copy of the records. The flags are written again because sharedOut may have cleared
  // some of them.
  ByteWriter to{object.records};
  to.set(FlagsAt, object.flags);
  if (object.kind != ObjectKindCode::Text) return std::move(to.bytes);
  // Sets the count to the words at hand and the place of the words to 0, as they now follow
  // directly.
  storyLayout.patch(std::span(to.bytes).last(storyLayout.size), {.wordCount = std::uint16_t(object.words.size())});
  for (const StoryWord word : object.words) to.u16(word);
  return std::move(to.bytes);
}

// An empty list leaves no storage. The stream of ids has the count in 4 bytes and then 4 bytes for
// each object, 16 bytes for three, and is written after the objects. After an error nothing more
// is written.
static FileError writeList(Storage& parent, const FlatList& list) {
  if (list.objects.empty()) return FileError::None;
  Storage storage;
  FileError error = CreateSubStorage(parent, GetElementName(list.id), StorageModeCode::MakeOrOpen, storage);
  ByteWriter ids;
  ids.u32(std::uint32_t(list.objects.size()));
  for (const FlatObject& object : list.objects) {
    if (error == FileError::None) error = writeElement(storage, ElementId::Object, streamOf(object), object.id);
    ids.i32(object.id);
  }
  return error == FileError::None ? writeElement(storage, ElementId::ObjectIds, ids.bytes) : error;
}

// The first object with an id keeps it, and later ones get numbers above the highest of all lists.
// Ids 5, 5, 0 become 5, 6, 7.
FileError writeFlatLists(Storage& parent, std::span<FlatList> lists) {
  static constexpr std::int32_t HighestSound = 0x7000'0000;
  std::int32_t highest = 0;
  for (const FlatList& list : lists) {
    for (const FlatObject& object : list.objects) highest = std::max(highest, object.id);
  }
  // Leaves room to count upwards without overflow when an id in the file is close to the greatest
  // 32-bit number.
  highest = std::min(highest, HighestSound);
  // 0 is taken from the start, so objects without a number fail the insertion and get a new one.
  std::unordered_set<std::int32_t> taken{0};
  for (FlatList& list : lists) {
    for (FlatObject& object : list.objects) {
      while (!taken.insert(object.id).second) object.id = ++highest;
    }
    if (const FileError error = writeList(parent, list); error != FileError::None) return error;
  }
  return FileError::None;
}

}  // namespace fv
