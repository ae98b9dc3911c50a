#include "shared/file_io.h"

#include "platform/desktop/dialogs/message_box.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"

namespace fv {

FileHandle OpenExistingFile(const std::string& path, FileAccess access) {
  File file;
  openFile(path, access, file);
  return file.release();
}

void CloseFile(FileHandle file) {
  if (file == NoFile) {
    ReportInternalError(ErrorCode::CloseFile19999);
    return;
  }
  File(file).close();
}

bool ReadFileBlock(std::span<std::uint8_t> into, FileHandle file) {
  std::size_t count;
  return readFile(file, into, count) == FileError::None && count == into.size();
}

static bool userMakesRoom() {
  return ShowMessageId(StringId::InsufficientDiskSpaceUse, BoxRetryCancel | BoxWarning) == BoxAnswer::Retry;
}

FileError retryWhenFull(const std::function<FileError()>& write) {
  FileError error = write();
  while (error == FileError::DiskFull && userMakesRoom()) error = write();
  return error;
}

bool FileExists(const std::string& path) { return fileExists(path); }

bool FileAccessible(const std::string& path, bool toWrite) {
  const auto info = fileInfo(path);
  return info && !info->folder && !(toWrite && info->readOnly);
}

}  // namespace fv
