#include "platform/files/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <csignal>
#include <filesystem>

#include "platform/files/file_copy.h"
#include "platform/files/folders.h"
#include "platform/files/machine.h"

namespace fv {

namespace {

FileError result(int code, FileError otherwise = FileError::Other) {
  return code == 0 ? FileError::None : fileErrorOf(errno, otherwise);
}

bool lockFile(FileHandle file, FileLock lock) {
  if (lock == FileLock::None) return true;
  if (flock(file, (lock == FileLock::Alone ? LOCK_EX : LOCK_SH) | LOCK_NB) == 0) return true;
  if (errno == EWOULDBLOCK) return false;
  // Some network drives lock a file alone only when it can be written, and some have no locks.
  return flock(file, LOCK_SH | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

// The file that was opened may have been replaced by another one before it was locked.
bool stillAt(const std::string& path, FileHandle file) {
  struct stat opened, named;
  return fstat(file, &opened) == 0 && stat(path.c_str(), &named) == 0 && opened.st_ino == named.st_ino &&
         opened.st_dev == named.st_dev;
}

FileError openLocked(const std::string& path, int flags, FileLock lock, File& file) {
  file.close();
  for (int attempt = 0; attempt < 16; ++attempt) {
    File opened(open(path.c_str(), flags | O_CLOEXEC | O_NOCTTY | O_NONBLOCK, 0666));
    if (!opened) return fileErrorOf(errno);
    struct stat facts;
    if (fstat(opened, &facts) == 0 && S_ISDIR(facts.st_mode)) return FileError::IsFolder;
    if (!lockFile(opened, lock)) return FileError::InUse;
    if (!stillAt(path, opened)) continue;
    file = std::move(opened);
    return FileError::None;
  }
  return FileError::InUse;
}

}  // namespace

FileError fileErrorOf(int number, FileError otherwise) {
  switch (number) {
    case 0:
      return FileError::None;
    case ENOENT:
    case ENOTDIR:
    case ENXIO:
      return FileError::NotFound;
    case EACCES:
    case EPERM:
      return FileError::AccessDenied;
    case EROFS:
      return FileError::WriteProtected;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return FileError::DiskFull;
    case EWOULDBLOCK:
    case ETXTBSY:
    case EBUSY:
      return FileError::InUse;
    case EEXIST:
      return FileError::Exists;
    case EISDIR:
      return FileError::IsFolder;
    case ENAMETOOLONG:
    case EINVAL:
    case ELOOP:
      return FileError::BadName;
    default:
      return otherwise;
  }
}

FileError openFile(const std::string& path, FileAccess access, File& file) {
  return openFile(path, access, access == FileAccess::Read ? FileLock::Shared : FileLock::Alone, file);
}

FileError openFile(const std::string& path, FileAccess access, FileLock lock, File& file) {
  constexpr std::array flags = {O_RDONLY, O_WRONLY, O_RDWR};
  return openLocked(path, flags[std::size_t(access)], lock, file);
}

// The system grants a lease to readers only while nobody can write. It is given back at once; who comes meanwhile waits
// that long, and we hear of him by a signal that does nothing.
bool isOpenForWriting(const std::string& path) {
  File file;
  if (openFile(path, FileAccess::Read, FileLock::None, file) != FileError::None) return false;
  fcntl(file, F_SETSIG, SIGURG);
  return fcntl(file, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
}

FileError createFile(const std::string& path, File& file) {
  const FileError error = openLocked(path, O_RDWR | O_CREAT, FileLock::Alone, file);
  if (error != FileError::None) return error;
  struct stat facts;
  if (fstat(file, &facts) == 0 && !S_ISREG(facts.st_mode)) return FileError::None;
  return setFileSize(file, 0);
}

FileError createPrivateFile(const std::string& path, File& file) {
  file = File(open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  if (!file) return fileErrorOf(errno);
  // Another program may look at it already, and take it for one that was left.
  return lockFile(file, FileLock::Alone) && stillAt(path, file) ? FileError::None : FileError::Exists;
}

FileError createNamelessFile(const std::string& folder, File& file) {
  file = File(open(folder.c_str(), O_RDWR | O_TMPFILE | O_EXCL | O_CLOEXEC, 0600));
  if (file) return FileError::None;
  std::string path;
  FileError error = makeUniqueFile(folder, ".fv", "", path);
  if (error == FileError::None) error = openFile(path, FileAccess::ReadWrite, file);
  if (!path.empty()) removeFile(path);
  return error;
}

File& File::operator=(File&& other) noexcept {
  if (this != &other) {
    close();
    handle_ = other.release();
  }
  return *this;
}

void File::close() {
  if (handle_ != NoFile) ::close(release());
}

FileError readFile(FileHandle file, std::span<std::uint8_t> into, std::size_t& count) {
  for (count = 0; count < into.size();) {
    const ssize_t done = read(file, into.data() + count, into.size() - count);
    if (done == 0) break;
    if (done < 0 && errno != EINTR) return fileErrorOf(errno, FileError::ReadFault);
    if (done > 0) count += std::size_t(done);
  }
  return FileError::None;
}

FileError writeFile(FileHandle file, Bytes from) {
  while (!from.empty()) {
    const ssize_t done = write(file, from.data(), from.size());
    if (done < 0 && errno != EINTR) return fileErrorOf(errno, FileError::WriteFault);
    if (done > 0) from = from.subspan(std::size_t(done));
  }
  return FileError::None;
}

FileError readFileAt(FileHandle file, std::uint64_t place, std::span<std::uint8_t> into, std::size_t& count) {
  for (count = 0; count < into.size();) {
    const ssize_t done = pread(file, into.data() + count, into.size() - count, off_t(place + count));
    if (done == 0) break;
    if (done < 0 && errno != EINTR) return fileErrorOf(errno, FileError::ReadFault);
    if (done > 0) count += std::size_t(done);
  }
  return FileError::None;
}

FileError writeFileAt(FileHandle file, std::uint64_t place, Bytes from) {
  while (!from.empty()) {
    const ssize_t done = pwrite(file, from.data(), from.size(), off_t(place));
    if (done < 0 && errno != EINTR) return fileErrorOf(errno, FileError::WriteFault);
    if (done > 0) {
      from = from.subspan(std::size_t(done));
      place += std::uint64_t(done);
    }
  }
  return FileError::None;
}

std::uint64_t filePosition(FileHandle file) { return std::uint64_t(std::max<off_t>(lseek(file, 0, SEEK_CUR), 0)); }

bool setFilePosition(FileHandle file, std::uint64_t place) { return lseek(file, off_t(place), SEEK_SET) >= 0; }

std::uint64_t fileSize(FileHandle file) {
  struct stat facts;
  return fstat(file, &facts) == 0 ? std::uint64_t(facts.st_size) : 0;
}

FileError setFileSize(FileHandle file, std::uint64_t size) {
  return result(ftruncate(file, off_t(size)), FileError::WriteFault);
}

FileError syncFile(FileHandle file) { return result(fdatasync(file), FileError::WriteFault); }

void startWriting(FileHandle file) { sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE); }

FileError syncFolderOf(const std::string& path) {
  const std::string folder = std::filesystem::absolute(path).parent_path();
  const File handle(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  if (!handle) return fileErrorOf(errno);
  fsync(handle);  // not every file system has this for folders
  return FileError::None;
}

FileError removeFile(const std::string& path) {
  const FileError error = result(unlink(path.c_str()));
  return error != FileError::None && folderExists(path) ? FileError::IsFolder : error;
}

FileError copyPart(FileHandle from, FileHandle to, std::uint64_t start, std::uint64_t end) {
  std::uint64_t done = start;
  while (done < end) {
    off64_t source = off64_t(done), target = source;
    const ssize_t copied = copy_file_range(from, &source, to, &target, end - done, 0);
    if (copied <= 0) break;  // done below, where the reason comes out as well
    done += std::uint64_t(copied);
  }
  std::vector<std::uint8_t> buffer(done < end ? std::min<std::uint64_t>(end - done, 1 << 20) : 0);
  while (done < end) {
    std::size_t count;
    const std::size_t wanted = std::min<std::uint64_t>(end - done, buffer.size());
    FileError error = readFileAt(from, done, std::span(buffer).first(wanted), count);
    if (error == FileError::None && count == 0) error = FileError::ReadFault;
    if (error == FileError::None) error = writeFileAt(to, done, Bytes(buffer).first(count));
    if (error != FileError::None) return error;
    done += count;
  }
  return FileError::None;
}

FileError copyContent(FileHandle from, FileHandle to) { return copyPart(from, to, 0, fileSize(from)); }

FileError copyFile(const std::string& from, const std::string& to) {
  File source, target;
  FileError error = openFile(from, FileAccess::Read, source);
  if (error == FileError::None) error = createFile(to, target);
  return error == FileError::None ? copyContent(source, target) : error;
}

FileError copyOpenFile(FileHandle from, const std::string& to) {
  static constexpr std::uint64_t Part = 32 << 20;
  File target;
  FileError error = createFile(to, target);
  const std::uint64_t size = fileSize(from);
  for (std::uint64_t start = 0; error == FileError::None && start < size; start += Part) {
    error = copyPart(from, target, start, std::min(start + Part, size));
    startWriting(target);  // the disk has begun when the last part comes
  }
  return error;
}

FileError readWholeFile(const std::string& path, std::vector<std::uint8_t>& bytes, FileLock lock) {
  File file;
  const FileError error = openFile(path, FileAccess::Read, lock, file);
  return error == FileError::None ? readWholeFile(file, bytes) : error;
}

FileError readWholeFile(FileHandle file, std::vector<std::uint8_t>& bytes) {
  static constexpr std::uint64_t Usual = 256 << 20;
  const std::uint64_t size = fileSize(file);
  if (size > Usual && size > availableMemory() / 2) return FileError::Other;
  bytes.resize(size);
  std::size_t count = 0;
  const FileError error = readFileAt(file, 0, bytes, count);
  bytes.resize(count);
  return error;
}

std::vector<std::uint8_t> readStartOfFile(const std::string& path) {
  std::vector<std::uint8_t> start(4096);
  File file;
  std::size_t count = 0;
  if (openFile(path, FileAccess::Read, file) == FileError::None) readFile(file, start, count);
  start.resize(count);
  return start;
}

FileError replaceWholeFile(const std::string& path, Bytes bytes, DiskWait wait) {
  FileReplacement target(path);
  if (target.error() != FileError::None) return target.error();
  File file;
  FileError error = openFile(target.path(), FileAccess::Write, file);
  if (error == FileError::None) error = writeFile(file, bytes);
  file.close();
  return error == FileError::None ? target.commit(wait) : error;
}

FileError writeTemporaryFile(const std::string& path, Bytes bytes) {
  File file;
  FileError error = createFile(path, file);
  if (error != FileError::None) return error;
  error = writeFile(file, bytes);
  if (error != FileError::None) removeFile(path);
  return error;
}

namespace {

constexpr std::string_view NewFileEnding = ".saving";

// New files of programs that were killed before these had taken their place. One that is locked is being written.
void removeLeftOnes(const std::string& folder, const std::string& prefix) {
  constexpr std::size_t Letters = 6;  // those that make a name unique
  std::error_code failure;
  std::filesystem::directory_iterator at(folder.empty() ? "." : folder, failure);
  for (const std::filesystem::directory_iterator end; !failure && at != end; at.increment(failure)) {
    const std::string name = at->path().filename();
    if (name.size() != prefix.size() + Letters + NewFileEnding.size() || !name.starts_with(prefix) ||
        !name.ends_with(NewFileEnding))
      continue;
    File left;
    if (openFile(folder + name, FileAccess::ReadWrite, left) == FileError::None) {
      removeFile(folder + "." + name + ".header");  // a compound file has one while it changes
      removeFile(folder + name);
    }
  }
}

}  // namespace

FileReplacement::FileReplacement(const std::string& target) : target_(target) {
  std::error_code failure;
  const std::filesystem::path real = std::filesystem::canonical(target, failure);
  if (!failure) target_ = real;
  error_ = openFile(target_, FileAccess::ReadWrite, held_);
  if (error_ != FileError::None && error_ != FileError::NotFound) return;
  if (held_) flock(held_, LOCK_SH | LOCK_NB);  // the old content may be read meanwhile

  const std::size_t slash = target_.rfind('/');
  const std::string folder = slash == std::string::npos ? "" : target_.substr(0, slash + 1);
  const std::string name = target_.substr(slash == std::string::npos ? 0 : slash + 1);
  const std::string prefix = "." + name.substr(0, 200) + ".";
  removeLeftOnes(folder, prefix);
  error_ = makeUniqueFile(folder, prefix, NewFileEnding, path_);
}

FileReplacement::~FileReplacement() {
  if (!path_.empty()) removeFile(path_);
}

FileError FileReplacement::commit(DiskWait wait) {
  if (error_ != FileError::None) return error_;
  struct stat old;
  const bool replaces = held_ && fstat(held_, &old) == 0;
  File file;
  FileError error = openFile(path_, FileAccess::ReadWrite, file);
  if (error != FileError::None) return error;
  const mode_t mask = umask(0);
  umask(mask);
  if (replaces && fchown(file, old.st_uid, old.st_gid) != 0)
    errno = 0;  // only the owner of the machine may give files away
  fchmod(file, replaces ? old.st_mode & 07777 : 0666 & ~mask);
  if (wait == DiskWait::Written) error = syncFile(file);
  file.close();
  if (error == FileError::None) error = result(rename(path_.c_str(), target_.c_str()));
  if (error != FileError::None) return error;
  path_.clear();
  return wait == DiskWait::Written ? syncFolderOf(target_) : FileError::None;
}

}  // namespace fv
