#include "shared/storages.h"

#include <algorithm>
#include <array>

#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

StorageMode StorageModeFlags(StorageModeCode code) {
  switch (code) {
    case StorageModeCode::MakeWorkingFile:
    case StorageModeCode::OpenWorkingFile:
      return {.write = true, .transacted = true};
    case StorageModeCode::Read:
      return {.write = false, .shared = true};
    case StorageModeCode::Replace:
    case StorageModeCode::Edit:
    case StorageModeCode::EditAlone:
    case StorageModeCode::MakeOrOpen:
    case StorageModeCode::OpenOrMake:
      return {};
  }
  ReportInternalError(ErrorCode::StorageModeFlags6186);
  return {.write = false};
}

int MapStorageError(FileError error) {
  return error >= FileError::NotFound && error <= FileError::WriteProtected ? int(error) : 0;
}

FileError CreateStorageFile(const std::string& path, StorageModeCode code, Storage& root) {
  return createCompoundFile(path, StorageModeFlags(code), root);
}

FileError OpenStorageFile(const std::string& path, StorageModeCode code, Storage& root) {
  return openCompoundFile(path, StorageModeFlags(code), root);
}

int IsStorageFile(const std::string& path) {
  File file;
  std::array<std::uint8_t, 8> start;
  std::size_t count = 0;
  FileError error = openFile(path, FileAccess::Read, FileLock::None, file);
  if (error == FileError::None) error = readFile(file, start, count);
  if (error != FileError::None) return -1;
  const bool isEmpty = count == start.size() && start == decltype(start){};
  return isEmpty || isCompound(Bytes(start).first(count));
}

FileError CreateSubStorage(Storage& storage, std::string_view name, StorageModeCode code, Storage& out) {
  if (code == StorageModeCode::MakeOrOpen) return OpenSubStorage(storage, name, StorageModeCode::OpenOrMake, out);
  return storage.createStorage(name, StorageModeFlags(code), out);
}

FileError OpenSubStorage(Storage& storage, std::string_view name, StorageModeCode code, Storage& out) {
  const FileError error = storage.openStorage(name, StorageModeFlags(code), out);
  const bool make = code == StorageModeCode::OpenOrMake && error == FileError::NotFound;
  return make ? storage.createStorage(name, StorageModeFlags(code), out) : error;
}

FileError CopyStorageTo(const Storage& source, Storage& target, const std::function<void()>& storageDone) {
  return source.copyTo(target, storageDone);
}

FileError CommitStorage(Storage& storage) { return storage.commit(); }

std::vector<std::string> EnumerateElementNames(const Storage& storage) {
  std::vector<std::string> names;
  for (ElementInfo& element : storage.elements()) names.push_back(std::move(element.name));
  return names;
}

FileError ReadStream(Stream& stream, std::span<std::uint8_t> into, std::size_t* count) {
  std::size_t done;
  const FileError error = stream.read(into, done);
  if (count) *count = done;
  return error == FileError::None && !count && done < into.size() ? FileError::Damaged : error;
}

FileError readWholeStream(const Storage& storage, std::string_view name, std::vector<std::uint8_t>& bytes) {
  Stream stream;
  const FileError error = storage.openStream(name, {.write = false}, stream);
  if (error != FileError::None) return error;
  bytes.resize(stream.size());
  return ReadStream(stream, bytes);
}

FileError writeWholeStream(Storage& storage, std::string_view name, Bytes bytes) {
  Stream stream;
  const FileError error = storage.createStream(name, stream);
  return error == FileError::None ? stream.write(bytes) : error;
}

}  // namespace fv
