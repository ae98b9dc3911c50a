// A folder for one test. It goes with the test program, since a publication may still be saved when its test has ended.
#pragma once

#include <array>
#include <cstdio>
#include <memory>
#include <string>

#include "platform/files/folders.h"

namespace fv {

class TestFolder {
 public:
  TestFolder() { makeUniqueFolder(temporaryFolder(), "fv-test-", path_); }
  std::string operator/(const std::string& name) const { return path_ + "/" + name; }
  const std::string& path() const { return path_; }

 private:
  std::string path_;
};

// What a command prints.
inline std::string outputOf(const std::string& command) {
  std::string output;
  const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
  std::array<char, 4096> part;
  while (const std::size_t count = fread(part.data(), 1, part.size(), pipe.get())) output.append(part.data(), count);
  return output;
}

}  // namespace fv
