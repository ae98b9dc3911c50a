// Typographic quotes in place of straight ones and back. All texts here have the letters of stories.
#pragma once

#include <cstdint>
#include <string>

#include "shared/hook.h"

namespace fv {

struct TypingOptions {
  bool smartQuotes = true;
  Hook<std::string()> language;  // in which one writes, as "de_AT"
};
TypingOptions& typingOptions();

// The quote that belongs behind a letter; without one, behind the text cursor. French ones have a blank. All other
// letters stay.
std::string SmartQuoteConvert(std::uint8_t character, std::uint8_t before = 0);
std::uint8_t straightQuote(std::uint8_t character);
std::string SmartQuoteString(std::string_view text);  // when the user wants typographic ones

}  // namespace fv
