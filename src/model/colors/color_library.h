// A maker's library from which colors are picked by name. None comes with the program: without one its button in Edit
// Colors is not offered.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "shared/hook.h"
#include "shared/session.h"

namespace fv {

// What the library itself knows a color by.
using LibraryCode = std::array<std::uint8_t, 8>;

// The three values that a publication keeps of a code.
struct StoredLibraryCode {
  std::uint16_t library = 0;
  std::uint16_t number = 0;
  std::int16_t value = -1;
};

struct ColorLibrary {
  Hook<void()> showSettings;                // before each choice
  Hook<std::optional<LibraryCode>()> pick;  // none: the user chose no color
  Hook<std::string(const LibraryCode& code)> name;
  Hook<std::array<std::uint16_t, 3>(const LibraryCode& code)> rgb;  // each up to 65535, as the inks
  Hook<std::array<std::uint16_t, 4>(const LibraryCode& code)> cmyk;
  Hook<StoredLibraryCode(const LibraryCode& code)> decode;
  Hook<LibraryCode(const StoredLibraryCode& stored)> encode;

  bool isThere() const { return bool(pick); }
};
inline ColorLibrary& colorLibrary() { return session().part<ColorLibrary>(); }

}  // namespace fv
