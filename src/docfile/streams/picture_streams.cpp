#include "docfile/streams/picture_streams.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "docfile/damage_report.h"
#include "docfile/preferences.h"
#include "docfile/records/element_names.h"
#include "model/publication.h"
#include "platform/graphics/formats/picture_notes.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/paths.h"
#include "shared/storages.h"

namespace fv {

namespace {

// ---- Records

using Entry = PictureEntry;

constexpr auto flagsField =
    stored::Field{2, 2,
                  [](const std::uint8_t* from, Entry& entry) {
                    entry.flags = std::uint16_t(stored::loadNumber<std::uint16_t>(from) & ~Entry::Missing);
                  },
                  [](std::uint8_t* to, const Entry& entry) {
                    const int ofThisMoment = Entry::PreviewExtracted | Entry::ShownInSearch;
                    stored::storeNumber(to, std::uint16_t(entry.flags & ~ofThisMoment));
                  }};
// Paths and numbers of working copies mean nothing in another run.
constexpr auto noPath = [](std::size_t offset) {
  return stored::Field{offset, 520, [](const std::uint8_t*, Entry&) {},
                       [](std::uint8_t* to, const Entry&) { std::fill_n(to, 520, std::uint8_t(0)); }};
};
constexpr std::size_t NewWordAt = 2160;  // -1 in a new record, kept in one that was read
constexpr auto pathField = path(4, 520, &Entry::path);

constexpr auto entryLayout = layout<Entry>(
    2166, told<std::uint16_t>(0, [](const Entry& entry) { return entry.useCount - entry.unsavedUses; }), flagsField,
    pathField, field(524, &Entry::pictureType), ranged(526, &Entry::embeddedFile, -1, 32767),
    field(528, &Entry::embeddedSize), written<std::uint32_t>(532, 1), noPath(536), noPath(1056),
    text(1576, 520, &Entry::formatName), field(2096, &Entry::adjustments), written<std::uint64_t>(2112, 0),
    field(2120, &Entry::displayFileSize), field(2124, &Entry::fileDate), field(2126, &Entry::fileTime),
    field(2128, &Entry::filterValue1), field(2132, &Entry::filterValue2), written<std::uint64_t>(2134, 0),
    field(2142, &Entry::maskFileSize),
    told<std::uint32_t>(2146, [](const Entry& entry) { return entry.colorMap.size(); }),
    written<std::uint64_t>(2150, 0), written<std::uint16_t>(2158, 0), field(2162, &Entry::transparentColor));
constexpr std::size_t UseCountAt = 0, ColorMapSizeAt = 2146;

constexpr auto tailLayout =
    layout<Entry>(28, told<std::int16_t>(0, [](const Entry& entry) { return entry.x; }),
                  told<std::int16_t>(2, [](const Entry& entry) { return entry.y; }), field(4, &Entry::width),
                  field(6, &Entry::height), written<std::uint64_t>(8, 0), written<std::uint32_t>(16, 0),
                  length(20, &Entry::naturalWidth), length(24, &Entry::naturalHeight));
constexpr std::array tailGrowth{RecordGrowth{98, 8}};

struct TableHead {
  std::uint16_t entryCount = 0;
  std::uint16_t displaySizeLimit = 0;
};
constexpr auto headLayout = layout<TableHead>(14, field(0, &TableHead::entryCount), written<std::uint32_t>(2, 0),
                                              field(6, &TableHead::displaySizeLimit));
constexpr std::array<RecordGrowth, 0> NeverGrew{};

// ---- Whole files

constexpr std::size_t CopyBlock = 65536;

FileError CopyFileToStream(const std::string& path, Stream& stream, std::uint64_t& size) {
  File file;
  FileError error = openFile(path, FileAccess::Read, FileLock::None, file);
  std::vector<std::uint8_t> block(CopyBlock);
  size = 0;
  for (std::size_t count = CopyBlock; error == FileError::None && count == CopyBlock; size += count) {
    error = readFile(file, block, count);
    if (error == FileError::None) error = stream.write(Bytes(block).first(count));
  }
  return error;
}

FileError CopyStreamToFile(Stream& stream, const std::string& path) {
  File file;
  FileError error = createFile(path, file);
  std::vector<std::uint8_t> block(CopyBlock);
  for (std::size_t count = CopyBlock; error == FileError::None && count == CopyBlock;) {
    error = stream.read(block, count);
    if (error == FileError::None) error = writeFile(file, Bytes(block).first(count));
  }
  file.close();
  if (error != FileError::None) removeFile(path);
  return error;
}

// ---- Copies for quick display

// The greatest size of a copy, in kilobytes; 0: files hold none.
std::uint16_t displaySizeLimit() {
  if (!(viewWords().preferences & Preferences::DisplayCopiesStored)) return 0;
  return stored::fit<std::uint16_t>(std::max(0, programOptions().fastBitmapLimit));
}

constexpr ElementId elementOf(PictureCopy copy) {
  return copy == PictureCopy::Display ? ElementId::DibFile : ElementId::DibMask;
}

bool isMetafile(const Entry& entry) {
  return entry.pictureType >= PictureTypeCode::WindowsMetafile &&
         entry.pictureType <= PictureTypeCode::EnhancedMetafile;
}
bool isOfClipboard(const Entry& entry) {
  return entry.pictureType == PictureTypeCode::ClipboardBitmap ||
         entry.pictureType == PictureTypeCode::ClipboardMetafile;
}
bool isEmbedded(const Entry& entry) {
  return isOfClipboard(entry) || entry.pictureType == PictureTypeCode::Marquee || entry.flags & Entry::Embedded;
}
// Its data stands in the file and is drawn as it is.
bool servesItself(const Entry& entry) {
  return (isOfClipboard(entry) || entry.flags & Entry::Embedded) && entry.flags & Entry::DisplayFilesCurrent &&
         entry.embeddedSize > 0;
}

bool hasStream(const Storage& storage, const std::string& name, std::uint64_t size) {
  Stream stream;
  return storage.openStream(name, {.write = false}, stream) == FileError::None && stream.size() == size;
}

// The picture may be drawn without its copy, so a copy that cannot be stored is no failure.
std::uint32_t storeCopy(Storage& entries, const Entry& entry, int index, PictureCopy copy, std::uint32_t size) {
  const std::string name = GetElementName(elementOf(copy), index);
  if (size > 0 && hasStream(entries, name, size)) return size;
  const std::string path = fileHooks().pictureCopy(entry, copy);
  Stream stream;
  std::uint64_t written = 0;
  if (!path.empty() && entries.createStream(name, stream) == FileError::None &&
      CopyFileToStream(path, stream, written) == FileError::None) {
    return std::uint32_t(written);
  }
  stream.close();
  dropElement(entries, elementOf(copy), index);
  return 0;
}

bool sharesDisplayFile(const PictureTable& table, int index) {
  const std::string& file = table.entries[std::size_t(index)]->baseFile;
  return !file.empty() && std::any_of(table.entries.begin(), table.entries.begin() + index,
                                      [&](const auto& other) { return other && other->baseFile == file; });
}

// ---- Writing

FileError copyEmbeddedFiles(const Storage& from, Storage& to, const std::vector<int>& entries,
                            const PictureTable& table) {
  const Storage source = openElement(from, ElementId::EmbeddedFiles);
  Storage target;
  for (int index : entries) {
    const int number = table.entries[std::size_t(index)]->embeddedFile;
    std::vector<std::uint8_t> bytes;
    if (number < 0 || readElement(source, ElementId::EmbeddedFile, bytes, number) != FileError::None) continue;
    FileError error = FileError::None;
    if (!target)
      error = CreateSubStorage(to, GetElementName(ElementId::EmbeddedFiles), StorageModeCode::MakeOrOpen, target);
    if (error == FileError::None) error = writeElement(target, ElementId::EmbeddedFile, bytes, number);
    if (error != FileError::None) return error;
  }
  return FileError::None;
}

FileError writeEntry(Storage& entries, PictureTable& table, int index, bool withCopies) {
  Entry& entry = *table.entries[std::size_t(index)];
  const bool isAllThereIs = entry.flags & Entry::Missing && entry.displayFileSize > 0;
  const bool copies = (withCopies || isAllThereIs) && !servesItself(entry) && !sharesDisplayFile(table, index);
  if (copies) {
    entry.displayFileSize = storeCopy(entries, entry, index, PictureCopy::Display, entry.displayFileSize);
    entry.maskFileSize =
        isMetafile(entry) ? storeCopy(entries, entry, index, PictureCopy::Mask, entry.maskFileSize) : 0;
  } else {
    entry.displayFileSize = entry.maskFileSize = 0;
  }
  for (PictureCopy copy : {PictureCopy::Display, PictureCopy::Mask}) {
    if ((copy == PictureCopy::Display ? entry.displayFileSize : entry.maskFileSize) == 0)
      dropElement(entries, elementOf(copy), index);
  }
  if (entry.colorMap.empty()) {
    dropElement(entries, ElementId::ClrMapTable, index);
  } else if (const FileError error = writeElement(entries, ElementId::ClrMapTable, entry.colorMap, index);
             error != FileError::None) {
    return error;
  }
  ByteWriter to;
  writeKept(to, entryLayout, entry, entry.image);
  if (!entry.image) to.set<std::int16_t>(NewWordAt, -1);
  writeKept(to, tailLayout, entry, entry.tailImage);
  return writeElement(entries, ElementId::ResourceEntry, to.bytes, index);
}

// Streams of entries that are gone.
void dropOthers(Storage& entries, const std::vector<int>& kept) {
  for (const ElementInfo& element : entries.elements()) {
    for (ElementId id : {ElementId::ResourceEntry, ElementId::DibFile, ElementId::DibMask, ElementId::ClrMapTable}) {
      const auto index = elementNumber(id, element.name);
      if (index && !std::ranges::binary_search(kept, *index)) entries.destroy(element.name);
    }
  }
}

std::uint64_t GetEmbeddedFileSize(const Storage& resources, const PictureEntry& entry) {
  Stream stream;
  const Storage files = openElement(resources, ElementId::EmbeddedFiles);
  const std::string name = GetElementName(ElementId::EmbeddedFile, entry.embeddedFile);
  return files.openStream(name, {.write = false}, stream) == FileError::None ? stream.size() : 0;
}

}  // namespace

FileError WriteResourceStorage(Storage& resources, Publication& publication, PictureOwner owner) {
  PictureTable& table = publication.pictures;
  const Storage& working = workingStorages(publication).resources;
  const bool forPortfolio = owner == PictureOwner::Portfolio;
  std::vector<int> kept;
  for (int i = 0; i < int(table.entries.size()); ++i) {
    Entry* entry = table.entries[std::size_t(i)].get();
    if (!entry || !entry->isSaved() || bool(entry->flags & Entry::Portfolio) != forPortfolio) continue;
    if (isEmbedded(*entry) && entry->embeddedSize == 0)
      entry->embeddedSize = std::uint32_t(GetEmbeddedFileSize(forPortfolio ? working : resources, *entry));
    kept.push_back(i);
  }
  FileError error = forPortfolio ? copyEmbeddedFiles(working, resources, kept, table) : FileError::None;

  const TableHead head{std::uint16_t(table.entries.size()), displaySizeLimit()};
  if (kept.empty()) {
    dropElement(resources, ElementId::ResourceEntries);
  } else {
    Storage entries;
    const std::string name = GetElementName(ElementId::ResourceEntries);
    if (error == FileError::None) error = CreateSubStorage(resources, name, StorageModeCode::MakeOrOpen, entries);
    for (int i : kept) {
      if (error == FileError::None) error = writeEntry(entries, table, i, head.displaySizeLimit > 0);
    }
    if (error == FileError::None) dropOthers(entries, kept);
  }
  if (error != FileError::None) return error;
  ByteWriter to;
  writeKept(to, headLayout, head, table.image);
  for (int i = 0; i < head.entryCount; ++i) to.u32(std::ranges::binary_search(kept, i) ? 1 : 0);
  return writeElement(resources, ElementId::ResourceTable, to.bytes);
}

// ---- Reading

// An entry keeps its place whatever became of it, because objects name it by its index.
static std::unique_ptr<PictureEntry> readEntry(const Storage& entries, const SourceFile& source, int index) {
  auto entry = std::make_unique<PictureEntry>();
  std::vector<std::uint8_t> bytes;
  const std::size_t size = entryLayout.size + RecordSize(tailLayout, tailGrowth, source.version);
  if (readElement(entries, ElementId::ResourceEntry, bytes, index) != FileError::None || bytes.size() < size) {
    DamageReport::note();
    if (bytes.empty()) return entry;
    bytes.resize(size);
  }
  ByteReader from(bytes);
  readKept(from, entryLayout, NeverGrew, source.version, *entry, entry->image);
  readKept(from, tailLayout, tailGrowth, source.version, *entry, entry->tailImage);
  entry->useCount = std::max<std::uint16_t>(1, stored::loadNumber<std::uint16_t>(bytes.data() + UseCountAt));
  if (entry->embeddedSize == std::uint32_t(-1)) {
    ReportInternalError(ErrorCode::LoadResourceData6551);
    entry->embeddedSize = 0;
  }
  if (stored::loadNumber<std::uint32_t>(bytes.data() + ColorMapSizeAt) != 0 &&
      readElement(entries, ElementId::ClrMapTable, entry->colorMap, index) != FileError::None) {
    DamageReport::note();
  }
  upgradePictureEntry(*entry, source.version);
  return entry;
}

FileError ReadResourceStorage(const Storage& resources, const SourceFile& source, Publication& publication) {
  PictureTable& table = publication.pictures;
  table = PictureTable();
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(resources, ElementId::ResourceTable, bytes);
  if (error != FileError::None) return error;
  ByteReader from(bytes);
  TableHead head;
  if (!readKept(from, headLayout, NeverGrew, source.version, head, table.image)) return FileError::Damaged;

  const DamageReport report;
  const int count = std::min({int(head.entryCount), int(from.left() / 4), PictureTable::MaxEntries});
  if (count < head.entryCount) DamageReport::note();
  table.entries.resize(std::size_t(count));
  const Storage entries = openElement(resources, ElementId::ResourceEntries);
  for (int i = 0; i < count; ++i) {
    if (from.u32() == 0) continue;
    table.entries[std::size_t(i)] = readEntry(entries, source, i);
  }
  return FileError::None;
}

bool extractPictureCopy(const Storage& resources, int entry, PictureCopy copy, const std::string& path) {
  Stream stream;
  const Storage entries = openElement(resources, ElementId::ResourceEntries);
  return entries.openStream(GetElementName(elementOf(copy), entry), {.write = false}, stream) == FileError::None &&
         CopyStreamToFile(stream, path) == FileError::None;
}

// ---- Embedded files

int freeEmbeddedFile(const PictureTable& pictures) {
  int number = 0;
  for (const auto& entry : pictures.entries) number = std::max(number, entry ? entry->embeddedFile + 1 : 0);
  return number;
}

std::vector<std::uint8_t> readEmbeddedFile(Publication& publication, const PictureEntry& entry) {
  std::vector<std::uint8_t> bytes;
  const Storage files = openElement(workingStorages(publication).resources, ElementId::EmbeddedFiles);
  if (entry.embeddedFile >= 0 && files) readElement(files, ElementId::EmbeddedFile, bytes, entry.embeddedFile);
  return bytes;
}

FileError addEmbeddedFile(Publication& publication, PictureEntry& entry, Bytes bytes) {
  Storage files;
  const std::string name = GetElementName(ElementId::EmbeddedFiles);
  const int number = freeEmbeddedFile(publication.pictures);
  FileError error = CreateSubStorage(workingStorages(publication).resources, name, StorageModeCode::MakeOrOpen, files);
  if (error == FileError::None) error = writeElement(files, ElementId::EmbeddedFile, bytes, number);
  if (error != FileError::None) return error;
  entry.embeddedFile = std::int16_t(number);
  entry.embeddedSize = std::uint32_t(bytes.size());
  entry.flags |= PictureEntry::Embedded;
  return FileError::None;
}

static FileError dropFolder(Storage& entries, int index) {
  static constexpr auto Source = layout<Entry>(524, flagsField, pathField);
  Entry entry;
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(entries, ElementId::ResourceEntry, bytes, index);
  if (error != FileError::None || !Source.read(bytes, entry) || !(entry.flags & Entry::Embedded)) return error;
  entry.path = GetPathFileName(entry.path);
  Source.patch(bytes, entry);
  return writeElement(entries, ElementId::ResourceEntry, bytes, index);
}

static FileError dropNotes(Storage& files, int number) {
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(files, ElementId::EmbeddedFile, bytes, number);
  return error == FileError::None ? writeElement(files, ElementId::EmbeddedFile, withoutNotes(bytes), number) : error;
}

FileError dropPictureNotes(Storage& resources) {
  using Drop = FileError (*)(Storage & storage, int number);
  const std::tuple<ElementId, ElementId, Drop> all[] = {
      {ElementId::ResourceEntries, ElementId::ResourceEntry, dropFolder},
      {ElementId::EmbeddedFiles, ElementId::EmbeddedFile, dropNotes}};
  for (const auto& [list, id, drop] : all) {
    Storage storage;
    OpenSubStorage(resources, GetElementName(list), StorageModeCode::Edit, storage);
    if (!storage) continue;
    for (const ElementInfo& element : storage.elements()) {
      const std::optional<std::int32_t> number = elementNumber(id, element.name);
      const FileError error = number ? drop(storage, *number) : FileError::None;
      if (error != FileError::None) return error;
    }
  }
  return FileError::None;
}

}  // namespace fv
