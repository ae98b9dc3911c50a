#include "exchange/clipboard/picture_blocks.h"

#include <algorithm>
#include <utility>

#include "docfile/streams/applet_streams.h"
#include "docfile/streams/object_streams.h"
#include "docfile/streams/picture_streams.h"
#include "exchange/pictures/picture_files.h"
#include "exchange/pictures/picture_import.h"
#include "model/doors.h"
#include "model/picture_entries.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/record_layout.h"

namespace fv {

namespace {

using Entry = PictureEntry;

// Offsets count from the start of the picture object. A part that is not there has offset and size 0.
struct Part {
  std::uint32_t offset = 0;
  std::uint32_t size = 0;
};
constexpr auto partLayout = layout<Part>(8, field(0, &Part::offset), field(4, &Part::size));

struct PictureBlockHeader {
  Entry entry;
  Part data;
  Part colorMap;
  Part outline;
  Part attributeBox;
  Part applet;
};
constexpr auto entryLayout = layout<Entry>(
    602, field<std::uint32_t>(0, &Entry::flags), path(4, 520, &Entry::path),
    field<std::uint32_t>(524, &Entry::pictureType), text(528, 4, &Entry::formatName), field(532, &Entry::adjustments),
    field(548, &Entry::fileDate), field(550, &Entry::fileTime), field(552, &Entry::filterValue1),
    field(556, &Entry::filterValue2), field(598, &Entry::transparentColor));
constexpr auto headerLayout = layout<PictureBlockHeader>(
    602, part(0, entryLayout, &PictureBlockHeader::entry), part(558, partLayout, &PictureBlockHeader::data),
    part(566, partLayout, &PictureBlockHeader::colorMap), part(574, partLayout, &PictureBlockHeader::outline),
    part(582, partLayout, &PictureBlockHeader::attributeBox), part(590, partLayout, &PictureBlockHeader::applet));

constexpr std::size_t EntryNumberAt = 219;  // in the picture object
constexpr std::uint16_t KeptFlags = Entry::Embedded | Entry::Scanned | Entry::HasTransparentColor;

}  // namespace

// ---- Outlines

void writeOutlineBlock(ByteWriter& to, const PageObject& outline) {
  writeObjectBlock(to, outline);
  writeOutlinePoints(to, outline);
}

bool readOutlineBlock(ByteReader& from, const PageObject& owner, PasteBuffer& to) {
  constexpr std::size_t Size = 993, KindAt = 16;
  constexpr std::uint16_t OldKind = 400;
  const Bytes bytes = from.take(Size);
  if (bytes.size() < Size) return false;
  ByteWriter block;
  block.append(bytes);
  if (stored::loadNumber<std::uint16_t>(&bytes[KindAt]) == OldKind)
    block.set(KindAt, std::uint16_t(ObjectKindCode::Outline));
  ByteReader whole(block.bytes);
  OwnedObject outline = readObject(whole);
  if (!outline || !outline->isOutline()) return false;
  outline->as<OutlineData>()->ownerId = owner.id;
  to.outlines.push_back(std::move(outline));
  return true;
}

// ---- Pictures

// Of a linked file that is gone, what the publication still shows.
static std::vector<std::uint8_t> dataOf(Entry& entry) {
  if (!entry.isLinked()) return readEmbeddedFile(*openPublication(), entry);
  std::vector<std::uint8_t> shown;
  const std::string file = workingFileOf(entry, PictureUse::Original);
  if (!file.empty() && file == entry.baseFile) readWholeFile(file, shown);
  return shown;
}

void writePictureBlock(ByteWriter& to, const PageObject& picture, const PageObject* attributeBox,
                       const PageObject* outline) {
  const std::size_t start = to.bytes.size();
  writeObjectBlock(to, picture);
  to.set<std::int16_t>(start + EntryNumberAt, -1);
  const std::size_t headerAt = to.bytes.size();
  to.bytes.resize(headerAt + headerLayout.size);

  PictureBlockHeader header;
  Entry* entry = pictureEntryOf(&picture);
  if (entry) header.entry = *entry;
  const auto add = [&](Part& part, auto write) {
    const std::size_t from = to.bytes.size();
    write();
    if (to.bytes.size() > from) part = {std::uint32_t(from - start), std::uint32_t(to.bytes.size() - from)};
  };
  if (entry) add(header.data, [&] { to.append(dataOf(*entry)); });
  if (const auto applet = readApplet(*openPublication(), picture.as<PictureData>()->geometry.pictureEntry))
    add(header.applet, [&] { to.append(appletBlock(*applet)); });
  add(header.colorMap, [&] { to.append(header.entry.colorMap); });
  if (attributeBox) add(header.attributeBox, [&] { writeObjectBlock(to, *attributeBox); });
  if (outline) add(header.outline, [&] { writeOutlineBlock(to, *outline); });
  headerLayout.patch(std::span(to.bytes).subspan(headerAt), header);
}

// Blocks have no room for it.
static void tellSize(Entry& entry) {
  std::vector<std::uint8_t> shown;
  if (readWholeFile(workingFileOf(entry, PictureUse::Screen), shown) == FileError::None) measurePicture(shown, entry);
}

// One that the publication has already, or a new one.
static int entryFor(Entry entry, Bytes data, const std::optional<Applet>& applet) {
  Publication& publication = *openPublication();
  const auto& entries = publication.pictures.entries;
  const bool isLinked = entry.isLinked();
  const auto isSame = [&](const Entry& other) {
    return !(other.flags & Entry::Portfolio) && other.isOfSameFile(entry) && other.colorMap == entry.colorMap &&
           (isLinked ? other.isLinked() : std::ranges::equal(readEmbeddedFile(publication, other), data));
  };
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (!entries[i] || !isSame(*entries[i]) || readApplet(publication, int(i)) != applet) continue;
    ++entries[i]->useCount;
    return int(i);
  }
  if (!isLinked && !data.empty() && addEmbeddedFile(publication, entry, data) != FileError::None) return -1;
  const int added = AddPictureEntry(&entry);
  if (added >= 0 && applet) addApplet(publication, added, *applet);
  if (added >= 0 && isLinked && !data.empty()) pictureEntry(added)->baseFile = runFileWith(data);
  if (added >= 0) tellSize(*pictureEntry(added));
  return added;
}

bool readPictureBlock(ByteReader& from, PasteBuffer& to) {
  ByteReader block = from;
  OwnedObject picture = readObject(from);
  PictureBlockHeader header;
  if (!picture || !picture->as<PictureData>() || !headerLayout.read(from.take(headerLayout.size), header)) return false;

  const std::size_t start = block.position();
  std::size_t end = from.position();
  bool whole = true;
  const auto bytesOf = [&](const Part& part) {
    ByteReader reader = block;
    reader.seek(start + part.offset);
    const Bytes bytes = reader.take(part.size);
    whole &= reader.good();
    end = std::max(end, reader.position());
    return bytes;
  };
  const Bytes data = bytesOf(header.data), colors = bytesOf(header.colorMap);
  ByteReader box(bytesOf(header.attributeBox)), outline(bytesOf(header.outline));
  const Bytes appletPart = bytesOf(header.applet);
  std::optional<Applet> applet = readAppletBlock(appletPart);
  if (!whole || !hasSource(header.entry) || (!applet && !appletPart.empty())) return false;
  if (applet) applet->name = GetPathFileName(header.entry.path);
  from.seek(end);

  PictureData& own = *picture->as<PictureData>();
  own.style.attributeObjectId = NoObject;
  if (box.left() > 0) {
    OwnedObject attributeBox = readObject(box);
    if (!attributeBox || !attributeBox->as<ShapeData>()) return false;
    attributeBox->as<ShapeData>()->geometry.linkedObjectId = picture->id;
    own.style.attributeObjectId = attributeBox->id;
    to.objects.push_back(std::move(attributeBox));
  }
  if (outline.left() > 0 && !readOutlineBlock(outline, *picture, to)) return false;
  header.entry.colorMap.assign(colors.begin(), colors.end());
  header.entry.flags &= KeptFlags;
  own.geometry.pictureEntry = std::int16_t(entryFor(std::move(header.entry), data, applet));
  if (own.geometry.pictureEntry < 0) return false;
  to.objects.push_back(std::move(picture));
  return true;
}

}  // namespace fv
