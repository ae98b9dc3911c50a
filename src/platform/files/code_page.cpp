#include "platform/files/code_page.h"

#include <algorithm>
#include <array>

namespace fv {

// Codes 128 to 159; all others are the characters of the same number.
static constexpr std::array<char16_t, 32> UpperControls = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

char32_t characterOfCode(std::uint8_t code) { return code >= 128 && code < 160 ? UpperControls[code - 128] : code; }

std::optional<std::uint8_t> codeOfCharacter(char32_t character) {
  if (character < 128 || (character >= 160 && character < 256)) return std::uint8_t(character);
  const auto found = std::find(UpperControls.begin(), UpperControls.end(), character);
  if (found == UpperControls.end()) return std::nullopt;
  return std::uint8_t(128 + (found - UpperControls.begin()));
}

std::uint8_t lowerCase(std::uint8_t code) {
  if ((code >= 'A' && code <= 'Z') || (code >= 0xC0 && code <= 0xDE && code != 0xD7)) return code + 32;
  if (code == 0x8A || code == 0x8C || code == 0x8E) return code + 16;
  return code == 0x9F ? 0xFF : code;
}

std::uint8_t upperCase(std::uint8_t code) {
  if ((code >= 'a' && code <= 'z') || (code >= 0xE0 && code <= 0xFE && code != 0xF7)) return code - 32;
  if (code == 0x9A || code == 0x9C || code == 0x9E) return code - 16;
  return code == 0xFF ? 0x9F : code;
}

std::u32string charactersOfUtf8(std::string_view text) {
  static constexpr std::array<char32_t, 4> Least = {0, 0x80, 0x800, 0x10000};  // for so many bytes after the first
  std::u32string characters;
  characters.reserve(text.size());
  for (std::size_t i = 0; i < text.size();) {
    const std::uint8_t lead = std::uint8_t(text[i++]);
    const int more = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    char32_t character = more == 0 ? lead : lead & (0x3F >> more);
    int taken = 0;
    for (; taken < more && i < text.size() && (text[i] & 0xC0) == 0x80; ++taken) {
      character = character << 6 | (text[i++] & 0x3F);
    }
    const bool sound = (lead < 0x80 || lead >= 0xC0) && lead < 0xF8 && taken == more && character >= Least[more] &&
                       character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF);
    characters.push_back(sound ? character : 0xFFFD);
  }
  return characters;
}

std::string utf8OfCharacters(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) {
    const int more = character < 0x80 ? 0 : character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    static constexpr std::array<std::uint8_t, 4> Lead = {0, 0xC0, 0xE0, 0xF0};
    text += char(Lead[more] | character >> 6 * more);
    for (int i = more - 1; i >= 0; --i) text += char(0x80 | (character >> 6 * i & 0x3F));
  }
  return text;
}

}  // namespace fv
