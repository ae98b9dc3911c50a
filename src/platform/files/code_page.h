// The Windows Latin-1 page (1252), in which stories, records and old metafiles hold their letters.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace fv {

// The five codes without a letter give the control character of the same number.
char32_t characterOfCode(std::uint8_t code);

// None for a character outside the page.
std::optional<std::uint8_t> codeOfCharacter(char32_t character);

// Of a letter that has the other case in the page; every other code stays.
std::uint8_t lowerCase(std::uint8_t code);
std::uint8_t upperCase(std::uint8_t code);

// Bad bytes become U+FFFD.
std::u32string charactersOfUtf8(std::string_view text);
std::string utf8OfCharacters(std::u32string_view characters);

}  // namespace fv
