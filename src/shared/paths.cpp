#include "shared/paths.h"

#include <filesystem>

#include "platform/files/folders.h"
#include "shared/settings.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::string_view BackupExtension = "bak";

// Where the name of the file begins.
std::size_t nameStart(std::string_view path) {
  const std::size_t separator = FindLastPathSeparator(path);
  return (separator == path.npos ? path.rfind(':') : separator) + 1;
}

std::string_view withoutExtension(std::string_view path) {
  const std::size_t point = path.rfind('.');
  return point == path.npos || point < nameStart(path) ? path : path.substr(0, point);
}

}  // namespace

std::size_t FindLastPathSeparator(std::string_view path) { return path.find_last_of("/\\"); }

std::string GetPathDirectory(std::string_view path) { return std::string(path.substr(0, nameStart(path))); }

std::string GetPathFileName(std::string_view path) { return std::string(path.substr(nameStart(path))); }

std::string GetFileExtension(std::string_view path) {
  const std::size_t name = withoutExtension(path).size();
  return name == path.size() ? std::string() : std::string(path.substr(name + 1));
}

std::string MakeBackupName(std::string_view path) {
  return std::string(withoutExtension(path)).append(".").append(BackupExtension);
}

bool IsBackupName(std::string_view path) { return sameText(GetFileExtension(path), BackupExtension); }

void ReplaceFileExtension(std::string& path, std::string_view extension) {
  const std::string_view name = withoutExtension(path);
  if (name.size() < path.size() && sameText(GetFileExtension(path), extension)) return;
  path = std::string(name).append(".").append(extension);
}

std::string joinPath(std::string_view folder, std::string_view name) {
  std::string path(folder);
  if (!path.empty() && path.back() != '/') path += '/';
  return path.append(name);
}

bool IsExistingDirectory(std::string& path) {
  if (!folderExists(path)) return false;
  std::error_code failure;
  const std::filesystem::path full = std::filesystem::canonical(path, failure);
  if (!failure) path = full;
  return true;
}

std::string GetCurrentDirectoryOrDefault() {
  const std::string folder = currentFolder();
  return folder.empty() ? LocalConfigFolder() : folder;
}

}  // namespace fv
