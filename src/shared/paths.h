// Paths as texts. "/" ends a folder's name; stored paths may have "\" or a drive letter with ":".
#pragma once

#include <string>
#include <string_view>

namespace fv {

std::string GetPathDirectory(std::string_view path);  // with its last separator
std::string GetPathFileName(std::string_view path);
std::string GetFileExtension(std::string_view path);  // behind the last point; empty without one
std::string MakeBackupName(std::string_view path);
bool IsBackupName(std::string_view path);
// Leaves a path alone that has the extension already, in whatever case.
void ReplaceFileExtension(std::string& path, std::string_view extension);
std::size_t FindLastPathSeparator(std::string_view path);  // npos: none
std::string joinPath(std::string_view folder, std::string_view name);

// An existing folder's path is replaced by its full one.
bool IsExistingDirectory(std::string& path);
std::string GetCurrentDirectoryOrDefault();

}  // namespace fv
