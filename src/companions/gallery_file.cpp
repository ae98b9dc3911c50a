#include "companions/gallery_file.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <set>

#include "platform/files/implode.h"
#include "platform/graphics/pixels/image_operations.h"
#include "platform/graphics/pixels/packed_bitmap.h"
#include "shared/storages.h"
#include "shared/strings.h"

namespace fv::companions {

namespace {

constexpr std::uint32_t Magic = 0x033D3FCE;
constexpr std::string_view HeaderName = "BROWSER", FreeName = "Deleted";
constexpr std::size_t FileHeaderSize = 14;      // in front of a thumbnail
constexpr std::size_t MostTextBytes = 1 << 10;  // of a record, in nearly all of them
constexpr std::size_t MostRecordBytes = 1 << 20;
constexpr std::size_t MostThumbnailBytes = 1 << 18;

std::string nameOf(int category) { return std::string(HeaderName) + std::to_string(category); }

// Texts of other programs have one byte a letter; ours are UTF-8 where that is not enough.
std::string textOf(Bytes bytes) {
  const std::string_view text = asText(bytes);
  return isUtf8(text) ? std::string(text) : utf8OfLatin(text);
}

void putText(ByteWriter& writer, std::string_view text, std::size_t most) {
  text = text.substr(0, most);
  writer.append(asBytes(text));
}

// Of a category: the length, then the letters and a zero.
std::string getName(ByteReader& reader) {
  const int length = reader.i16();
  std::string name = textOf(reader.take(std::size_t(std::max(length, 0))));
  reader.skip(1);
  return name;
}

// Of a picture: one more than the length, the letters, two zeros.
std::string getText(ByteReader& reader) {
  const std::size_t length = reader.u16();
  const Bytes bytes = reader.take(length + 1);
  return textOf(bytes.subspan(0, bytes.size() < 2 ? 0 : bytes.size() - 2));
}

void putPictureText(ByteWriter& writer, std::string_view text) {
  const std::size_t length = std::min<std::size_t>(text.size(), 0xFFFE);
  writer.u16(std::uint16_t(length + 1));
  putText(writer, text, length);
  writer.u16(0);
}

std::vector<int> getNumbers(ByteReader& reader) {
  const std::uint32_t count = reader.u32();
  std::vector<int> numbers;
  for (std::uint32_t i = 0; i < count && reader.left() >= 4; ++i) {
    const int number = reader.i32();
    if (number >= 0) numbers.push_back(number);
  }
  return numbers;
}

std::vector<std::uint8_t> numbersAsBytes(std::span<const int> numbers) {
  ByteWriter writer;
  writer.u32(std::uint32_t(numbers.size()));
  for (const int number : numbers) writer.i32(number);
  return std::move(writer.bytes);
}

std::vector<std::uint8_t> wholeStream(const Storage& storage, std::string_view name) {
  std::vector<std::uint8_t> bytes;
  if (readWholeStream(storage, name, bytes) != FileError::None) bytes.clear();
  return bytes;
}

// Numbers that are free again, the last one first to be taken.
std::vector<int> freeNumbers(const Storage& storage) {
  const std::vector<std::uint8_t> bytes = wholeStream(storage, FreeName);
  ByteReader reader(bytes);
  return getNumbers(reader);
}

FileError giveNumberBack(Storage& storage, int number) {
  std::vector<int> numbers = freeNumbers(storage);
  numbers.push_back(number);
  return writeWholeStream(storage, FreeName, numbersAsBytes(numbers));
}

Image readThumbnail(ByteReader& reader) {
  reader.skip(6);
  const bool foreign = reader.u16() != 0;
  reader.skip(2);
  const std::size_t rowsAt = reader.u32();
  if (foreign || rowsAt < FileHeaderSize) return {};
  const Bytes info = reader.take(rowsAt - FileHeaderSize);
  const std::optional<BitmapHeader> header = readBitmapHeader(info);
  const Bytes packed = reader.take(reader.u32());
  if (!header || !reader.good()) return {};
  const std::size_t size = header->rowBytes() * std::size_t(header->size.height);
  if (size > MostThumbnailBytes) return {};
  const auto rows = explode(packed, size);
  const std::optional<Image> image =
      rows ? readBitmapRows(*header, readBitmapColors(info, *header), *rows) : std::nullopt;
  if (!image) return {};
  return image->size() == ThumbnailSize && image->bits() == 32 ? *image
                                                               : scaled(flattened(*image, White), ThumbnailSize);
}

void putThumbnail(ByteWriter& writer, const Image& thumbnail) {
  Image image = thumbnail;
  if (image.isNull()) {
    image = Image(ThumbnailSize.width, ThumbnailSize.height, 32);
    image.fill(Black);
  }
  const std::vector<std::uint8_t> bitmap = packBitmap(image, false);
  const std::size_t rowsAt = readBitmapHeader(bitmap)->rowsAt;
  writer.u16('B' | 'M' << 8);
  writer.u32(std::uint32_t(FileHeaderSize + bitmap.size()));
  writer.u32(0);
  writer.u32(std::uint32_t(FileHeaderSize + rowsAt));
  writer.append({bitmap.data(), rowsAt});
  const std::vector<std::uint8_t> packed = implode(Bytes(bitmap).subspan(rowsAt));
  writer.u32(std::uint32_t(packed.size()));
  writer.append(packed);
}

// The account that may write everything would else take a shared file for itself.
bool mayWrite(const std::string& path) {
  struct stat facts;
  return stat(path.c_str(), &facts) == 0 && (facts.st_mode & 0222) != 0 && access(path.c_str(), W_OK) == 0;
}

}  // namespace

// ---- The file

FileError GalleryFile::create() {
  close();
  FileError error = createTemporaryCompound({.transacted = true}, root_);
  writable_ = error == FileError::None;
  version_ = CurrentVersion;
  return error == FileError::None ? writeCategories({}) : error;
}

FileError GalleryFile::open(const std::string& path) {
  Storage root;
  bool writable = mayWrite(path);
  FileError error = writable ? openCompoundFile(path, {.transacted = true}, root) : FileError::AccessDenied;
  if (error == FileError::AccessDenied || error == FileError::WriteProtected) {
    writable = false;
    error = openCompoundFile(path, {.write = false, .transacted = true, .shared = true}, root);
  }
  if (error != FileError::None) return error;
  const std::vector<std::uint8_t> header = wholeStream(root, HeaderName);
  ByteReader reader(header);
  if (reader.u32() != Magic) return FileError::Damaged;
  version_ = reader.u16() == 1 ? 1 : CurrentVersion;
  root_ = root;
  writable_ = writable;
  return FileError::None;
}

void GalleryFile::close() {
  root_ = {};
  writable_ = false;
}

FileError GalleryFile::commit() { return root_.commit(); }

FileError GalleryFile::saveAs(const std::string& path) {
  {
    FileReplacement replacement(path);
    FileError error = replacement.error();
    Storage copy;
    if (error == FileError::None) error = createCompoundFile(replacement.path(), {}, copy);
    if (error == FileError::None) error = root_.copyTo(copy);
    const FileError closed = copy.close();
    if (error == FileError::None) error = closed;
    if (error == FileError::None) error = replacement.commit();
    if (error != FileError::None) return error;
  }
  return open(path);
}

FileError GalleryFile::convert() {
  const std::vector<CategoryEntry> entries = categories();
  std::vector<std::vector<int>> lists;
  for (const CategoryEntry& entry : entries) lists.push_back(pictures(entry.number));
  version_ = CurrentVersion;
  FileError error = writeCategories(entries);
  for (std::size_t i = 0; i < entries.size() && error == FileError::None; ++i)
    if (storageOf(entries[i].number)) error = writePictures(entries[i].number, lists[i]);
  return error;
}

// ---- Categories

Storage GalleryFile::storageOf(int category) const {
  Storage storage;
  if (root_) root_.openStorage(nameOf(category), {.write = writable_}, storage);
  return storage;
}

std::vector<CategoryEntry> GalleryFile::categories() const {
  const std::vector<std::uint8_t> header = wholeStream(root_, HeaderName);
  ByteReader reader(header, 6);
  std::vector<CategoryEntry> entries;
  std::set<int> numbers;
  std::set<std::string> names;
  for (int left = reader.i32(); left > 0 && reader.left() >= 4; --left) {
    CategoryEntry entry{reader.i32(), {}};
    if (version_ == 1) {
      const std::vector<std::uint8_t> index = wholeStream(storageOf(entry.number), nameOf(entry.number));
      ByteReader head(index);
      entry.name = getName(head);
    } else {
      entry.name = getName(reader);
    }
    if (!reader.good()) break;
    if (entry.number < 0 || numbers.contains(entry.number) || names.contains(entry.name)) continue;
    numbers.insert(entry.number);
    names.insert(entry.name);
    entries.push_back(std::move(entry));
  }
  return entries;
}

FileError GalleryFile::writeCategories(std::span<const CategoryEntry> categories) {
  ByteWriter writer;
  writer.u32(Magic);
  writer.u16(CurrentVersion);
  writer.u32(std::uint32_t(categories.size()));
  for (const CategoryEntry& category : categories) {
    writer.i32(category.number);
    const std::size_t length = std::min<std::size_t>(category.name.size(), 0x7FFF);
    writer.u16(std::uint16_t(length));
    putText(writer, category.name, length);
    writer.u8(0);
  }
  return writeWholeStream(root_, HeaderName, writer.bytes);
}

FileError GalleryFile::addCategory(int category) {
  Storage storage;
  const FileError error = root_.createStorage(nameOf(category), {}, storage);
  return error == FileError::None ? writePictures(category, {}) : error;
}

FileError GalleryFile::removeCategory(int category) {
  const FileError error = root_.destroy(nameOf(category));
  return error == FileError::None || error == FileError::NotFound ? giveNumberBack(root_, category) : error;
}

// ---- Pictures

std::vector<int> GalleryFile::pictures(int category) const {
  const std::vector<std::uint8_t> index = wholeStream(storageOf(category), nameOf(category));
  ByteReader reader(index);
  if (version_ == 1) getName(reader);
  std::vector<int> numbers = getNumbers(reader);
  std::set<int> seen;
  std::erase_if(numbers, [&](int number) { return !seen.insert(number).second; });
  return numbers;
}

FileError GalleryFile::writePictures(int category, std::span<const int> pictures) {
  Storage storage = storageOf(category);
  return storage ? writeWholeStream(storage, nameOf(category), numbersAsBytes(pictures)) : FileError::NotFound;
}

std::optional<PictureRecord> GalleryFile::picture(int category, int number, Read what) const {
  Stream stream;
  const Storage storage = storageOf(category);
  if (!storage || storage.openStream(std::to_string(number), {.write = false}, stream) != FileError::None)
    return std::nullopt;
  std::vector<std::uint8_t> bytes;
  for (std::size_t most = what == Read::Texts ? MostTextBytes : MostRecordBytes;; most = MostRecordBytes) {
    bytes.resize(std::min<std::uint64_t>(most, stream.size()));
    stream.seek(0);
    std::size_t count = 0;
    if (stream.read(bytes, count) != FileError::None || count != bytes.size()) return std::nullopt;
    ByteReader reader(bytes);
    PictureRecord record;
    record.fileSize = reader.u32();
    reader.skip(2);  // marks of a running program
    record.path = getText(reader);
    record.second = getText(reader);
    record.date = getText(reader);
    if (reader.good()) {
      if (what == Read::All) record.thumbnail = readThumbnail(reader);
      return record;
    }
    if (most == MostRecordBytes || bytes.size() == stream.size()) return std::nullopt;
  }
}

FileError GalleryFile::writePicture(int category, int number, const PictureRecord& record) {
  Storage storage = storageOf(category);
  if (!storage) return FileError::NotFound;
  ByteWriter writer;
  writer.u32(record.fileSize);
  writer.u16(0);
  putPictureText(writer, record.path);
  putPictureText(writer, record.second);
  putPictureText(writer, record.date);
  putThumbnail(writer, record.thumbnail);
  return writeWholeStream(storage, std::to_string(number), writer.bytes);
}

FileError GalleryFile::removePicture(int category, int number) {
  Storage storage = storageOf(category);
  if (!storage) return FileError::NotFound;
  const FileError error = storage.destroy(std::to_string(number));
  return error == FileError::None || error == FileError::NotFound ? giveNumberBack(storage, number) : error;
}

// ---- Numbers

int GalleryFile::takeNumber(Storage& storage, std::size_t count, bool categories) {
  const auto taken = [&](int number) { return storage.has(categories ? nameOf(number) : std::to_string(number)); };
  std::vector<int> free = freeNumbers(storage);
  int number = -1;
  if (!free.empty()) {
    while (!free.empty() && (number < 0 || taken(number))) {
      number = free.back();
      free.pop_back();
    }
    writeWholeStream(storage, FreeName, numbersAsBytes(free));
  }
  if (number < 0 || taken(number)) number = int(count);
  while (taken(number)) ++number;
  return number;
}

int GalleryFile::freeCategory() { return takeNumber(root_, categories().size(), true); }

int GalleryFile::freePicture(int category) {
  Storage storage = storageOf(category);
  return storage ? takeNumber(storage, pictures(category).size(), false) : 0;
}

}  // namespace fv::companions
