#include "shared/paths.h"

#include <algorithm>

#include "platform/files/folders.h"
#include "shared/settings.h"

namespace fv {

namespace {

// Where the name of the file begins.
std::size_t nameStart(std::string_view path) { return FindLastPathSeparator(path) + 1; }

std::string_view withoutExtension(std::string_view path) {
  const std::size_t point = path.rfind('.');
  return point == path.npos || point < nameStart(path) ? path : path.substr(0, point);
}

}  // namespace

std::size_t FindLastPathSeparator(std::string_view path) { return path.rfind('/'); }

std::string GetPathDirectory(std::string_view path) { return std::string(path.substr(0, nameStart(path))); }

std::string GetPathFileName(std::string_view path) { return std::string(path.substr(nameStart(path))); }

std::string GetFileExtension(std::string_view path) {
  const std::size_t name = withoutExtension(path).size();
  return name == path.size() ? std::string() : std::string(path.substr(name + 1));
}

std::string pathOfRecord(std::string path) {
  if (path.starts_with('/')) return path;
  const bool hasDrive = path.size() > 1 && path[1] == ':';
  if (hasDrive) path.erase(0, 2);
  std::ranges::replace(path, '\\', '/');
  return path;
}

std::string joinPath(std::string_view folder, std::string_view name) {
  std::string path(folder);
  if (!path.empty() && path.back() != '/') path += '/';
  return path.append(name);
}

std::string GetCurrentDirectoryOrDefault() {
  const std::string folder = currentFolder();
  return folder.empty() ? LocalConfigFolder() : folder;
}

}  // namespace fv
