// Stands in the place of the program that opens files and addresses for the desktop.
#pragma once

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "test_folder.h"

namespace fv {

class TestOpener {
 public:
  TestOpener() {
    std::ofstream(program_) << "#!/bin/sh\nprintf %s \"$1\" > \"$0.new\" && mv \"$0.new\" \"$0.asked\"\n";
    std::filesystem::permissions(program_, std::filesystem::perms::owner_all);
    setenv("PATH", (folder_.path() + ':' + path_).c_str(), 1);
  }
  ~TestOpener() { setenv("PATH", path_.c_str(), 1); }
  TestOpener(const TestOpener&) = delete;
  TestOpener& operator=(const TestOpener&) = delete;

  // What was opened last; nothing within five seconds: empty.
  std::string opened() const {
    const std::string asked = program_ + ".asked";
    for (int i = 0; i < 500 && !std::filesystem::exists(asked); ++i) usleep(10'000);
    std::string address;
    std::getline(std::ifstream(asked), address);
    std::filesystem::remove(asked);
    return address;
  }

 private:
  TestFolder folder_;
  const std::string program_ = folder_ / "xdg-open";
  const std::string path_ = std::getenv("PATH");
};

}  // namespace fv
