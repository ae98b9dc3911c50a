// Other programs that read what we write, or write what we read, in a folder of their own.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/graphics/imaging.h"

namespace fv {

class Peer {
 public:
  Peer() { std::filesystem::create_directories(folder_); }
  ~Peer() { std::filesystem::remove_all(folder_); }

  std::string path(const std::string& name) const { return folder_ + name; }
  void run(const std::string& command) const {
    EXPECT_EQ(std::system(("cd " + folder_ + " && " + command).c_str()), 0) << command;
  }
  void write(const std::string& name, Bytes file) const {
    std::ofstream(path(name), std::ios::binary).write(reinterpret_cast<const char*>(file.data()), long(file.size()));
  }
  Image picture(const std::string& name) const {
    const auto picture = readPictureFile(path(name));
    return picture ? picture->frames[0].image : Image();
  }

 private:
  std::string folder_ = testing::TempDir() + "fv_peer_" + std::to_string(getpid()) + "/";
};

}  // namespace fv
