#include "shared/file_io.h"

#include <algorithm>

#include "platform/desktop/dialogs/message_box.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/storages.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

constexpr std::int64_t HeaderSize = 64;

// `next` gives a byte, or -1 at the end; `back` puts the last one back.
template <class Next, class Back>
bool readLine(std::string& line, std::size_t maximum, Next next, Back back) {
  line.clear();
  int byte = next();
  if (byte < 0) return false;
  for (; byte >= 0; byte = next()) {
    if (byte == '\r' || byte == '\n') {
      const int second = next();
      if (second >= 0 && second != ('\r' ^ '\n' ^ byte)) back();
      break;
    }
    line += char(byte);
    if (line.size() == maximum) break;
  }
  return true;
}

}  // namespace

FileHandle CreateNewFile(const std::string& path) {
  File file;
  createFile(path, file);
  return file.release();
}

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
  FileIoState& state = session().part<FileIoState>();
  if (state.diskFullFile == file) state.diskFullFile = NoFile;
  File(file).close();
}

bool ReadFileBlock(std::span<std::uint8_t> into, FileHandle file) {
  std::size_t count;
  return readFile(file, into, count) == FileError::None && count == into.size();
}

static bool userMakesRoom() {
  return ShowMessageId(StringId::InsufficientDiskSpaceUse, BoxRetryCancel | BoxWarning) == BoxAnswer::Retry;
}

bool WriteFileBlock(Bytes from, FileHandle file) {
  const std::uint64_t start = filePosition(file);
  FileIoState& state = session().part<FileIoState>();
  for (;;) {
    const FileError error = writeFile(file, from);
    if (error == FileError::None) return true;
    if (error != FileError::DiskFull || state.silentWhenFull || state.diskFullFile == file) return false;
    if (!userMakesRoom()) {
      state.diskFullFile = file;
      return false;
    }
    setFilePosition(file, start);
  }
}

FileError retryWhenFull(const std::function<FileError()>& write) {
  FileError error = write();
  while (error == FileError::DiskFull && userMakesRoom()) error = write();
  return error;
}

bool SeekFile(FileHandle file, std::int64_t offset, SeekFrom from) {
  std::int64_t place = offset;
  if (from == SeekFrom::Current) place += std::int64_t(filePosition(file));
  if (from == SeekFrom::End) place += std::int64_t(fileSize(file));
  if (from == SeekFrom::BehindHeader) place += HeaderSize;
  return place >= 0 && setFilePosition(file, std::uint64_t(place));
}

std::uint64_t GetFilePosition(FileHandle file) { return filePosition(file); }

bool ReadTextLine(FileHandle file, std::string& line, std::size_t maximum) {
  std::uint8_t byte;
  return readLine(
      line, maximum,
      [&] {
        return ReadFileBlock({&byte, 1}, file) ? byte : -1;
      },
      [&] { SeekFile(file, -1, SeekFrom::Current); });
}

bool ReadTextLine(Stream& stream, std::string& line, std::size_t maximum) {
  std::uint8_t byte;
  return readLine(
      line, maximum,
      [&] {
        return ReadStream(stream, {&byte, 1}) == FileError::None ? byte : -1;
      },
      [&] { SeekStream(stream, -1, SeekFrom::Current); });
}

bool FileExists(const std::string& path) { return fileExists(path); }

bool FileAccessible(const std::string& path, bool toWrite) {
  const auto info = fileInfo(path);
  return info && !info->folder && !(toWrite && info->readOnly);
}

FileError CopyFileWithBackup(const std::string& from, const std::string& to, bool backup) {
  FileError error = backup && fileExists(to) ? MakeBackupFile(to) : FileError::None;
  if (error != FileError::None) return error;
  FileReplacement target(to);
  error = target.error();
  if (error == FileError::None) error = copyFile(from, target.path());
  return error == FileError::None ? target.commit() : error;
}

FileError MakeBackupFile(const std::string& path) { return CopyFileWithBackup(path, MakeBackupName(path), false); }

BufferedReader::BufferedReader(FileHandle file, std::size_t fill)
    : file_(file), fill_(std::clamp<std::size_t>(fill, 1, Capacity)) {
  seek(0);
}

void BufferedReader::fill() {
  index_ = count_ = 0;
  readFileAt(file_, start_, std::span(buffer_).first(fill_), count_);
}

bool BufferedReader::seek(std::uint64_t position) {
  if (position >= start_ && position < start_ + count_) {
    index_ = position - start_;
    return true;
  }
  start_ = position;
  fill();
  return position <= fileSize(file_);
}

int BufferedReader::next() {
  if (atEnd()) return -1;
  const int byte = buffer_[index_++];
  if (index_ == fill_) {
    start_ += fill_;
    fill();
  }
  return byte;
}

}  // namespace fv
