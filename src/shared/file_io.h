// Ordinary files of the main program: a full disk is asked about once a file, and replaced files leave a backup.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "platform/files/files.h"
#include "platform/files/folders.h"

namespace fv {

class Stream;

struct FileIoState {
  FileHandle diskFullFile = NoFile;  // the user gave up on it
  bool silentWhenFull = false;       // while pages are copied for undo
};

enum class SeekFrom : int { Current = 6, End = 7, Start = 8, BehindHeader = 9 };

FileHandle CreateNewFile(const std::string& path);
FileHandle OpenExistingFile(const std::string& path, FileAccess access);
void CloseFile(FileHandle file);

bool ReadFileBlock(std::span<std::uint8_t> into, FileHandle file);
// When the disk is full the user may make room and try again.
bool WriteFileBlock(Bytes from, FileHandle file);
bool SeekFile(FileHandle file, std::int64_t offset, SeekFrom from);
std::uint64_t GetFilePosition(FileHandle file);
// The same for whole files, which `write` begins anew each time.
FileError retryWhenFull(const std::function<FileError()>& write);
// A line without its end, which is CR, LF or one of both; false when nothing was left to read.
bool ReadTextLine(FileHandle file, std::string& line, std::size_t maximum);
bool ReadTextLine(Stream& stream, std::string& line, std::size_t maximum);

bool FileExists(const std::string& path);
bool FileAccessible(const std::string& path, bool toWrite);
FileError CopyFileWithBackup(const std::string& from, const std::string& to, bool backup);
FileError MakeBackupFile(const std::string& path);

// Bytes one by one, for text importers.
class BufferedReader {
 public:
  static constexpr std::size_t Capacity = 512;

  // The file stays the caller's.
  explicit BufferedReader(FileHandle file, std::size_t fill = Capacity);
  bool atEnd() const { return index_ == count_; }
  std::uint64_t position() const { return start_ + index_; }
  bool seek(std::uint64_t position);
  int peek() const { return atEnd() ? -1 : buffer_[index_]; }
  int next();

 private:
  void fill();

  FileHandle file_;
  std::size_t fill_;
  std::size_t index_ = 0;
  std::size_t count_ = 0;
  std::uint64_t start_ = 0;  // of the buffer in the file
  std::array<std::uint8_t, Capacity> buffer_;
};

}  // namespace fv
