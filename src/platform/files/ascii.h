// Names that compare without regard to the case of A to Z, whatever the user's language.
#pragma once

#include <algorithm>
#include <string_view>

namespace fv {

constexpr char lowerAscii(char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; }

constexpr bool sameAscii(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, lowerAscii, lowerAscii);
}

}  // namespace fv
