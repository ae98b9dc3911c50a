// A file that holds a tree of storages and streams in the standard compound format. A transaction's changes are private
// until commit, which costs what changed and survives a crash at any byte. Nothing in a file is trusted: one that
// contradicts itself gives Damaged.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/files.h"

namespace fv {

struct StorageMode {
  bool write = true;
  bool transacted = false;  // else commit and close keep whatever was changed
  bool rescue = false;      // only to read: what contradicts itself is left out
  bool shared = false;      // only to read, while others read it too
};

using ClassId = std::array<std::uint8_t, 16>;

struct ElementInfo {
  std::string name;
  bool storage = false;
  std::uint64_t size = 0;
};

// An open stream with a position of its own. Copies are the same open stream; the last one closes it.
class Stream {
 public:
  explicit operator bool() const { return open_ != nullptr; }
  void close() { open_.reset(); }

  // Fewer bytes only at the end of the stream.
  FileError read(std::span<std::uint8_t> into, std::size_t& count);
  FileError write(Bytes from);
  std::uint64_t position() const;
  void seek(std::uint64_t position);  // writing behind the end fills the gap with zeros
  std::uint64_t size() const;
  FileError resize(std::uint64_t size);

 private:
  friend class Storage;
  struct Open;
  std::shared_ptr<Open> open_;
};

// An open storage; the file is open, and locked, as long as its root is. Names have 1 to 31 characters without
// "/", "\", ":" and "!", and compare without regard to case.
class Storage {
 public:
  explicit operator bool() const { return open_ != nullptr; }
  // The last copy closes the storage. A root that is not transacted is brought up to date on the disk; a transacted one
  // drops what was not committed.
  FileError close();

  // Both replace an element of that name.
  FileError createStream(std::string_view name, Stream& stream);
  FileError createStorage(std::string_view name, StorageMode mode, Storage& storage);
  FileError openStream(std::string_view name, StorageMode mode, Stream& stream) const;
  FileError openStorage(std::string_view name, StorageMode mode, Storage& storage) const;

  bool has(std::string_view name) const;
  std::vector<ElementInfo> elements() const;
  FileError destroy(std::string_view name);
  // Streams replace those of the same name, storages join them. The procedure hears of each storage that is done.
  FileError copyTo(Storage& target, const std::function<void()>& storageDone = {}) const;
  void rescueInto(Storage& target) const;  // the same without what can't be read
  // A transacted root reaches the disk, a transacted inner storage the one that holds it.
  FileError commit();

  ClassId classId() const;
  FileError setClassId(const ClassId& id);

 private:
  friend struct StorageOpener;
  struct Open;
  std::shared_ptr<Open> open_;
};

// Replaces the content of an existing file.
FileError createCompoundFile(const std::string& path, StorageMode mode, Storage& root);
FileError openCompoundFile(const std::string& path, StorageMode mode, Storage& root);
// A new private file with the content of another one, locked from the start; Exists when the name is taken.
FileError createCompoundCopy(const std::string& from, const std::string& path, StorageMode mode, Storage& root);
// A private file without a name, gone when it is closed.
FileError createTemporaryCompound(StorageMode mode, Storage& root);
bool isCompound(Bytes start);  // the first 8 bytes of a file decide

// In memory, for embedded objects and the clipboard.
Storage createCompoundInMemory();
FileError openCompoundInMemory(std::vector<std::uint8_t> image, Storage& root);
FileError compoundImage(Storage& root, std::vector<std::uint8_t>& image);

}  // namespace fv
