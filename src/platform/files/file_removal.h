// Removes files on a thread of its own: with thousands of them a disk is busy for seconds.
#pragma once

#include <future>
#include <mutex>
#include <string>
#include <vector>

namespace fv {

class FileRemoval {
 public:
  ~FileRemoval() { finish(); }

  void add(std::string path);
  void finish();  // waits until all are gone

 private:
  void work();

  std::mutex lock_;  // of the two below
  std::vector<std::string> paths_;
  bool works_ = false;
  std::future<void> worker_;
};

}  // namespace fv
