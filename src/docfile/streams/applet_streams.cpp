#include "docfile/streams/applet_streams.h"

#include <algorithm>
#include <set>

#include "docfile/records/element_names.h"
#include "model/publication.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/record_layout.h"
#include "shared/settings.h"
#include "shared/storages.h"
#include "shared/strings.h"

namespace fv {

static constexpr std::size_t LongestName = 31;  // of a stream
static constexpr const char* PageName = "page.html";

// Files of others name what a Web site gets: nothing there may lead out of its folder, or be hidden and set up a
// server.
static bool isPlainName(std::string_view name) {
  const auto isUnsafe = [](unsigned char letter) { return letter < ' ' || letter == '/' || letter == '\\'; };
  return !name.empty() && name.size() <= LongestName && !name.starts_with('.') && name.find("..") == name.npos &&
         std::ranges::none_of(name, isUnsafe);
}

// ---- Parameters

// Its size, their number, three words, then each with its text behind it.
static std::vector<std::uint8_t> writeParameters(const Applet& applet) {
  ByteWriter to;
  to.u32(0);
  to.u32(std::uint32_t(applet.parameters.size()));
  for (const std::uint32_t word : applet.words) to.u32(word);
  for (const AppletParameter& parameter : applet.parameters) {
    const std::string text = parameter.hasText() ? latinOfUtf8(parameter.text) : std::string();
    const std::size_t size = text.empty() ? 0 : text.size() + 1;  // with its zero byte
    to.u32(parameter.kind);
    to.u32(parameter.hasText() ? std::uint32_t(size) : parameter.value);
    to.u32(parameter.third);
    if (size > 0) to.appendWithZero(text);
  }
  to.set(0, std::uint32_t(to.bytes.size()));
  return to.bytes;
}

static bool readParameters(Bytes block, Applet& applet) {
  ByteReader from(block);
  from.skip(4);
  const std::uint32_t count = from.u32();
  for (std::uint32_t& word : applet.words) word = from.u32();
  for (std::uint32_t i = 0; i < count && from.good(); ++i) {
    AppletParameter parameter{.kind = from.u32(), .value = from.u32(), .third = from.u32(), .text = {}};
    if (parameter.hasText()) {
      parameter.text = stored::loadText(from.take(parameter.value));
      parameter.value = 0;
    }
    applet.parameters.push_back(std::move(parameter));
  }
  return from.good();
}

// ---- Names of the files, the page's first

namespace {
struct ListedFile {
  std::string name;
  std::uint32_t size = 0;
};
}  // namespace

static std::vector<std::uint8_t> writeNames(const Applet& applet) {
  ByteWriter to;
  to.u32(0);
  const auto add = [&](std::string_view name, std::size_t size) {
    to.u32(std::uint32_t(size));
    to.append(asBytes(name));
    to.u8(0);
  };
  add(PageName, applet.page.size());
  for (const AppletFile& file : applet.files) add(file.name, file.bytes.size());
  to.u8(0);
  to.set(0, std::uint32_t(to.bytes.size()));
  return to.bytes;
}

// Empty when a name or a size is not to be trusted.
static std::vector<ListedFile> readNames(Bytes list) {
  std::vector<ListedFile> files;
  std::set<std::string> names;  // one that came a thousand times would be read as often
  ByteReader from(list);
  from.skip(4);
  while (from.left() > 1) {
    ListedFile file{.name = {}, .size = from.u32()};
    for (char letter = char(from.u8()); letter != 0; letter = char(from.u8())) file.name += letter;
    if (!from.good() || !isPlainName(file.name) || !names.insert(file.name).second) return {};
    files.push_back(std::move(file));
  }
  return files;
}

static void addFile(Applet& applet, bool isPage, const std::string& name, Bytes bytes) {
  if (isPage) {
    applet.page.assign(bytes.begin(), bytes.end());
  } else {
    applet.files.push_back({name, {bytes.begin(), bytes.end()}});
  }
}

// ---- A template's folder

// None when one cannot be read.
static std::optional<std::vector<AppletFile>> filesWith(std::string_view extensionKey, const std::string& folder) {
  const std::string extension = ReadSetting("Extensions", extensionKey);
  std::vector<AppletFile> files;
  for (const FileInfo& file : listFolder(folder)) {
    if (file.folder || !sameText(GetFileExtension(file.name), extension)) continue;
    std::vector<std::uint8_t> bytes;
    if (!isPlainName(file.name) || readWholeFile(joinPath(folder, file.name), bytes) != FileError::None)
      return std::nullopt;
    files.push_back({file.name, std::move(bytes)});
  }
  return files;
}

std::optional<Applet> readAppletFolder(const std::string& folder) {
  const auto pages = filesWith("HTMLFileExtension", folder);
  auto files = filesWith("JavaFileExtension", folder);
  if (!pages || pages->empty() || !files) return std::nullopt;
  Applet applet{.page = {pages->front().bytes.begin(), pages->front().bytes.end()}, .files = std::move(*files)};
  const std::string name = GetPathFileName(folder);
  if (!name.empty()) applet.name = name;
  return applet;
}

// ---- In the publication's file

static std::optional<Applet> readFiles(const Storage& applets, const std::string& name) {
  Storage storage;
  std::vector<std::uint8_t> list, bytes;
  if (applets.openStorage(name, StorageModeFlags(StorageModeCode::Read), storage) != FileError::None ||
      readElement(storage, ElementId::JavaNames, list) != FileError::None)
    return std::nullopt;
  const std::vector<ListedFile> files = readNames(list);
  Applet applet;
  applet.name = name;
  for (const ListedFile& file : files) {
    if (readWholeStream(storage, file.name, bytes) != FileError::None || bytes.size() != file.size) return std::nullopt;
    addFile(applet, &file == &files.front(), file.name, bytes);
  }
  return files.empty() ? std::nullopt : std::optional(applet);
}

std::optional<Applet> readApplet(Publication& publication, int entry) {
  const auto& entries = publication.pictures.entries;
  if (entry < 0 || entry >= int(entries.size()) || !entries[std::size_t(entry)]) return std::nullopt;
  const Storage applets = openElement(workingStorages(publication).resources, ElementId::Java);
  std::vector<std::uint8_t> parameters;
  if (!applets || readElement(applets, ElementId::JavaData, parameters, entry) != FileError::None) return std::nullopt;
  std::optional<Applet> applet = readFiles(applets, GetPathFileName(entries[std::size_t(entry)]->path));
  return applet && readParameters(parameters, *applet) ? applet : std::nullopt;
}

// With a number behind it where other files are called so.
static std::string nameFor(const Storage& applets, const Applet& applet) {
  static constexpr std::size_t RoomForNumber = 5;
  const std::string name = isPlainName(applet.name) ? applet.name.substr(0, LongestName - RoomForNumber) : "applet";
  for (int number = 1;; ++number) {
    const std::string tried = number == 1 ? name : name + std::to_string(number);
    const std::optional<Applet> other = readFiles(applets, tried);
    const bool isTaken = other ? other->page != applet.page || other->files != applet.files : applets.has(tried);
    if (!isTaken && !elementNumber(ElementId::JavaData, tried)) return tried;
  }
}

static FileError writeFiles(Storage& applets, const std::string& name, const Applet& applet) {
  Storage storage;
  FileError error = CreateSubStorage(applets, name, StorageModeCode::MakeOrOpen, storage);
  if (error == FileError::None) error = writeWholeStream(storage, PageName, asBytes(applet.page));
  for (const AppletFile& file : applet.files) {
    if (!isPlainName(file.name)) return FileError::NotFound;
    if (error == FileError::None) error = writeWholeStream(storage, file.name, file.bytes);
  }
  return error == FileError::None ? writeElement(storage, ElementId::JavaNames, writeNames(applet)) : error;
}

FileError addApplet(Publication& publication, int entry, const Applet& applet) {
  Storage applets;
  FileError error = CreateSubStorage(workingStorages(publication).resources, GetElementName(ElementId::Java),
                                     StorageModeCode::MakeOrOpen, applets);
  if (error != FileError::None) return error;
  const std::string name = nameFor(applets, applet);
  if (!applets.has(name)) error = writeFiles(applets, name, applet);
  if (error == FileError::None) error = writeElement(applets, ElementId::JavaData, writeParameters(applet), entry);
  if (error == FileError::None) publication.pictures.entries[std::size_t(entry)]->path = name;
  return error;
}

void keepApplets(Storage& resources, const PictureTable& pictures, AppletUse use) {
  std::set<std::string> kept;
  for (std::size_t i = 0; i < pictures.entries.size(); ++i) {
    const PictureEntry* entry = pictures.entries[i].get();
    const bool isKept =
        entry && entry->pictureType == PictureTypeCode::Marquee && (use == AppletUse::OfEntries || entry->isSaved());
    if (isKept) kept.insert({GetElementName(ElementId::JavaData, int(i)), GetPathFileName(entry->path)});
  }
  if (kept.empty()) return dropElement(resources, ElementId::Java);
  Storage applets;
  if (OpenSubStorage(resources, GetElementName(ElementId::Java), StorageModeCode::Edit, applets) != FileError::None)
    return;
  for (const ElementInfo& element : applets.elements()) {
    if (!kept.contains(element.name)) applets.destroy(element.name);
  }
}

// ---- On the clipboard

std::vector<std::uint8_t> appletBlock(const Applet& applet) {
  ByteWriter to;
  to.append(writeParameters(applet));
  to.append(writeNames(applet));
  to.append(asBytes(applet.page));
  for (const AppletFile& file : applet.files) to.append(file.bytes);
  return to.bytes;
}

std::optional<Applet> readAppletBlock(Bytes block) {
  ByteReader from(block);
  const auto takePart = [&] {  // its size comes first
    const std::size_t start = from.position(), size = from.u32();
    from.seek(start);
    return from.take(size);
  };
  Applet applet;
  const Bytes parameters = takePart(), names = takePart();
  const std::vector<ListedFile> files = readNames(names);
  if (!readParameters(parameters, applet) || files.empty()) return std::nullopt;
  for (const ListedFile& file : files) addFile(applet, &file == &files.front(), file.name, from.take(file.size));
  return from.good() ? std::optional(applet) : std::nullopt;
}

}  // namespace fv
