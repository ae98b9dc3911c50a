#include "docfile/files/users_file.h"

#include <utility>
#include <vector>

#include "docfile/files/file_probe.h"
#include "docfile/files/working_file.h"
#include "docfile/records/element_names.h"
#include "model/publication.h"
#include "platform/files/bytes.h"
#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/storages.h"

namespace fv {

namespace {

struct Origin {
  std::string path;
  std::optional<FileStamp> stamp;
};

struct SeenState {
  std::optional<FileStamp> stamp;
  std::uint64_t drive = 0;  // of its folder; 0: not known
};

std::vector<std::uint8_t> bytesOf(const Origin& origin) {
  const FileStamp stamp = origin.stamp.value_or(FileStamp());
  ByteWriter to;
  for (const std::uint64_t number : {stamp.device, stamp.number, stamp.size}) to.put(number);
  to.put(stamp.modified);
  to.append(asBytes(origin.path));
  return std::move(to.bytes);
}

FileError takeBytes(Bytes bytes, Origin& origin) {
  ByteReader from(bytes);
  FileStamp stamp;
  for (std::uint64_t* number : {&stamp.device, &stamp.number, &stamp.size}) *number = from.get<std::uint64_t>();
  stamp.modified = from.get<std::int64_t>();
  if (stamp != FileStamp()) origin.stamp = stamp;
  const Bytes path = from.take(from.left());
  origin.path.assign(path.begin(), path.end());
  return origin.path.empty() ? FileError::Damaged : FileError::None;
}

FileError readOrigin(const Storage& workingFile, Origin& origin) {
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(workingFile, ElementId::UsersFile, bytes);
  return error == FileError::None ? takeBytes(bytes, origin) : error;
}

FileError readOriginOrTarget(const Storage& workingFile, const std::string& workingPath, Origin& origin) {
  std::vector<std::uint8_t> bytes;
  if (readOrigin(workingFile, origin) == FileError::None) return FileError::None;
  const FileError error = readWholeFile(targetFileOf(workingPath), bytes);
  return error == FileError::None ? takeBytes(bytes, origin) : error;
}

void nameAfter(Publication& publication, const std::string& path) {
  publication.fileName = publication.name = GetPathFileName(path);
  publication.folder = GetPathDirectory(path);
  if (publication.folder.size() > 1) publication.folder.pop_back();
}

}  // namespace

std::string usersFile(const Publication& publication) {
  return publication.fileName.empty() ? std::string() : joinPath(publication.folder, publication.fileName);
}

static std::uint64_t driveOfFolder(const Publication& publication) {
  return fileStamp(publication.folder).value_or(FileStamp()).device;
}

void setUsersFile(Publication& publication, const std::string& path, const std::optional<FileStamp>& stamp) {
  nameAfter(publication, path);
  publication.parts.part<SeenState>() = {stamp, driveOfFolder(publication)};
}

bool isUsersFolderThere(const Publication& publication) {
  if (!folderExists(publication.folder)) return false;
  const SeenState* seen = publication.parts.partIfPresent<SeenState>();
  return !seen || seen->drive == 0 || seen->drive == driveOfFolder(publication) || fileExists(usersFile(publication));
}

bool usersFileWasChanged(const Publication& publication) {
  const SeenState* seen = publication.parts.partIfPresent<SeenState>();
  const std::optional<FileStamp> now = fileStamp(usersFile(publication));
  return seen && now && now != seen->stamp;
}

void leaveUsersFile(Publication& publication) {
  if (publication.fileName.empty()) return;
  const std::string file = std::exchange(publication.fileName, {});
  const std::string stem = file.substr(0, file.rfind('.')), ending = file.substr(stem.size());
  int number = 2;
  do {
    publication.name = stem + " " + std::to_string(number++) + ending;
  } while (fileExists(joinPath(publication.folder, publication.name)));
}

FileError writeOrigin(Publication& publication) {
  const std::string path = usersFile(publication);
  if (path.empty()) {
    dropOrigin(publication);
    removeFile(targetFileOf(GetWorkingFileName(publication)));  // it never came there
    return FileError::None;
  }
  const std::vector<std::uint8_t> bytes = bytesOf({path, publication.parts.part<SeenState>().stamp});
  return writeElement(workingStorages(publication).root, ElementId::UsersFile, bytes);
}

void dropOrigin(Publication& publication) { dropElement(workingStorages(publication).root, ElementId::UsersFile); }

void noteTarget(const Publication& publication, const std::string& path) {
  const std::string working = GetWorkingFileName(publication);
  if (!working.empty()) replaceWholeFile(targetFileOf(working), bytesOf({path, fileStamp(path)}));
}

void takeOrigin(Publication& publication) {
  Origin origin;
  const Storage& root = workingStorages(publication).root;
  if (readOriginOrTarget(root, GetWorkingFileName(publication), origin) != FileError::None) return;
  nameAfter(publication, origin.path);
  publication.parts.part<SeenState>().stamp = origin.stamp;
}

void noteNothingUnsaved(Publication& publication) {
  if (writeOrigin(publication) != FileError::None) return;
  if (CommitStorage(workingStorages(publication).root) == FileError::None)
    removeFile(targetFileOf(GetWorkingFileName(publication)));
}

bool holdsNothingUnsaved(const Storage& workingFile) {
  FileInfoHeader header;
  Origin origin;
  return readFileInfo(workingFile, header) == FileError::None && header.state == FileState::Saved &&
         readOrigin(workingFile, origin) == FileError::None && fileExists(origin.path);
}

bool isWorkOnFile(const Storage& workingFile, const std::string& workingPath, const std::string& path) {
  Origin origin;
  if (readOriginOrTarget(workingFile, workingPath, origin) != FileError::None) return false;
  const std::optional<FileStamp> a = fileStamp(origin.path), b = fileStamp(path);
  return a && b && a->device == b->device && a->number == b->number;
}

}  // namespace fv
