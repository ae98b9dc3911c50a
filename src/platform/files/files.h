// Files as the operating system has them: opened with locks, read and written at any place, replaced as a whole, and
// with the reasons of a failure kept apart.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// The numbers from 2 to 7 stand for themselves in MapStorageError.
enum class FileError : int {
  None = 0,
  NotFound = 2,
  InUse = 3,  // locked by another program, or opened twice
  WriteFault = 4,
  AccessDenied = 5,
  DiskFull = 6,
  WriteProtected = 7,
  ReadFault,
  Exists,
  IsFolder,
  BadName,
  Damaged,  // the content contradicts itself
  Closed,   // the file, or the element in it, is gone
  Other,
};

// The reason behind a number that the system gives; `otherwise` for those without a reason of their own here.
FileError fileErrorOf(int number, FileError otherwise = FileError::Other);

using FileHandle = int;  // a descriptor of the system
inline constexpr FileHandle NoFile = -1;

// An open file, closed with its last owner; that gives up its lock.
class File {
 public:
  File() = default;
  explicit File(FileHandle handle) : handle_(handle) {}
  File(File&& other) noexcept : handle_(other.release()) {}
  File& operator=(File&& other) noexcept;
  ~File() { close(); }

  explicit operator bool() const { return handle_ != NoFile; }
  operator FileHandle() const { return handle_; }
  void close();
  FileHandle release() { return std::exchange(handle_, NoFile); }

 private:
  FileHandle handle_ = NoFile;
};

// Readers share a file, a writer has it alone. Programs that take no locks are not kept out.
enum class FileAccess { Read, Write, ReadWrite };
enum class FileLock { None, Shared, Alone };

FileError openFile(const std::string& path, FileAccess access, File& file);
FileError openFile(const std::string& path, FileAccess access, FileLock lock, File& file);
bool isOpenForWriting(const std::string& path);  // in any program
// Made, or emptied when it is there.
FileError createFile(const std::string& path, File& file);
// Made for this user alone (mode 0600); what is there stays and gives Exists.
FileError createPrivateFile(const std::string& path, File& file);
// A private file without a name, gone when it is closed.
FileError createNamelessFile(const std::string& folder, File& file);

// Both at the file's own position, which moves on. A count below the size means the end of the file.
FileError readFile(FileHandle file, std::span<std::uint8_t> into, std::size_t& count);
FileError writeFile(FileHandle file, Bytes from);
FileError readFileAt(FileHandle file, std::uint64_t place, std::span<std::uint8_t> into, std::size_t& count);
FileError writeFileAt(FileHandle file, std::uint64_t place, Bytes from);

std::uint64_t filePosition(FileHandle file);
bool setFilePosition(FileHandle file, std::uint64_t place);
std::uint64_t fileSize(FileHandle file);
FileError setFileSize(FileHandle file, std::uint64_t size);
// Returns when everything written stands on the disk.
FileError syncFile(FileHandle file);
void startWriting(FileHandle file);  // towards the disk, without waiting
FileError syncFolderOf(const std::string& path);

FileError removeFile(const std::string& path);
// Writes over the target, whose content is lost when this fails: see FileReplacement.
FileError copyFile(const std::string& from, const std::string& to);
FileError copyOpenFile(FileHandle from, const std::string& to);
FileError copyContent(FileHandle from, FileHandle to);  // from start to end, whatever their positions

// One that is larger than the free memory is refused: the system would end the program for it.
FileError readWholeFile(const std::string& path, std::vector<std::uint8_t>& bytes, FileLock lock = FileLock::Shared);
FileError readWholeFile(FileHandle file, std::vector<std::uint8_t>& bytes);
std::vector<std::uint8_t> readStartOfFile(const std::string& path);  // 4 KB, enough to know what it is

// Whether a new file has reached the disk when its call returns. Waiting for that costs 10 ms a file; without it a
// crash of the machine may leave the file empty.
enum class DiskWait { None, Written };

// The file has the old content or the new, never a part.
FileError replaceWholeFile(const std::string& path, Bytes bytes, DiskWait wait = DiskWait::Written);
// For files that nobody needs after a crash: no disk is waited for, and one that cannot be written is gone.
FileError writeTemporaryFile(const std::string& path, Bytes bytes);

// A new file beside a target that takes its place at the end. Without commit the target stays as it was.
class FileReplacement {
 public:
  explicit FileReplacement(const std::string& target);
  ~FileReplacement();
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  FileError error() const { return error_; }  // why there is no new file
  const std::string& path() const { return path_; }
  // Gives the new file the name and the mode of the target. A link stays, and the file that it names is replaced.
  FileError commit(DiskWait wait = DiskWait::Written);

 private:
  std::string target_;
  std::string path_;
  File held_;  // the old file, so that no other program takes it meanwhile
  FileError error_ = FileError::None;
};

}  // namespace fv
