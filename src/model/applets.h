// A small program that moves on a Web page, with the files that it needs there.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace fv {

struct AppletParameter {
  std::uint32_t kind = 0, value = 0, third = 0;
  std::string text;  // of kinds 1 and 5

  bool hasText() const { return kind == 1 || kind == 5; }
  friend bool operator==(const AppletParameter&, const AppletParameter&) = default;
};

struct AppletFile {
  std::string name;
  std::vector<std::uint8_t> bytes;
  friend bool operator==(const AppletFile&, const AppletFile&) = default;
};

struct Applet {
  std::vector<AppletParameter> parameters;
  std::string page;  // HTML
  std::vector<AppletFile> files;
  std::string name = "marquee";          // of the template that page and files come from
  std::array<std::uint32_t, 3> words{};  // mean something to other programs alone

  friend bool operator==(const Applet&, const Applet&) = default;
};

}  // namespace fv
