// A small program that moves on a Web page, with the files that it needs there.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace fv {

struct AppletParameter {
  std::uint32_t kind = 0, value = 0, third = 0;
  std::string text;  // of kinds 1 and 5
};

struct AppletFile {
  std::string name;
  std::vector<std::uint8_t> bytes;
};

struct Applet {
  std::vector<AppletParameter> parameters;
  std::string page;  // HTML
  std::vector<AppletFile> files;
};

}  // namespace fv
