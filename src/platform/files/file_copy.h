// A new file that gets the content of another one, on a thread of its own. It can be read from the start on; whoever
// wants to change it waits until it is whole. Its first bytes come last: a file without them was never relied on.
#pragma once

#include <atomic>
#include <future>
#include <optional>

#include "platform/files/byte_store.h"
#include "platform/files/folders.h"

namespace fv {

class Storage;

class FileCopy : public FileBytes {
 public:
  FileCopy(File from, File to);
  ~FileCopy() override { givenUp_ = true; }

  int percent() const;  // 100 when there is nothing more to wait for
  bool isFinished() const { return end_.has_value(); }
  // Waits for the rest and lets go of the other file. InUse: that one was changed meanwhile, and the copy is worthless.
  FileError finish() const;

  std::uint64_t size() const override;
  FileError read(std::uint64_t place, std::span<std::uint8_t> into) const override;
  FileError write(std::uint64_t place, Bytes from) override;
  FileError resize(std::uint64_t size) override;
  FileError sync() override;

 private:
  FileError copyRest();
  FileError copyStart() const;

  mutable File from_;
  const FileStamp before_;                // of the other file, which tells whether it was changed
  mutable std::optional<FileError> end_;  // what finish said
  std::atomic<std::uint64_t> done_ = 0;
  std::atomic<bool> givenUp_ = false;
  mutable std::future<FileError> rest_;
};

// The file of a root that createCompoundCopy has made, which returns while most is still to come; none for others.
const FileCopy* copyBehind(const Storage& root);

// From the same place to the same place.
FileError copyPart(FileHandle from, FileHandle to, std::uint64_t start, std::uint64_t end);

}  // namespace fv
