#include "platform/files/file_removal.h"

#include <utility>

#include "platform/files/folders.h"

namespace fv {

void FileRemoval::add(std::string path) {
  const std::lock_guard guard(lock_);
  paths_.push_back(std::move(path));
  if (!std::exchange(works_, true)) worker_ = std::async([this] { work(); });
}

void FileRemoval::finish() {
  if (worker_.valid()) worker_.wait();
}

void FileRemoval::work() {
  for (;;) {
    std::vector<std::string> paths;
    {
      const std::lock_guard guard(lock_);
      paths.swap(paths_);
      works_ = !paths.empty();
      if (!works_) return;
    }
    for (const std::string& path : paths) removeFile(path);
  }
}

}  // namespace fv
