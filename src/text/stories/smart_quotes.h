// Typographic quotes in place of straight ones and back. All texts here have the letters of stories.
#pragma once

#include <cstdint>
#include <string>

#include "text/stories/text_state.h"

namespace fv {

struct TypingOptions {
  bool smartQuotes = true;
};
TypingOptions& typingOptions();

bool IsStraightQuote(std::uint8_t character);
// The quote that belongs behind a letter; without one, behind the text cursor. All other letters stay.
std::uint8_t SmartQuoteConvert(std::uint8_t character, std::uint8_t before = 0);
std::uint8_t straightQuote(std::uint8_t character);
std::string SmartQuoteString(std::string text);  // when the user wants typographic ones

}  // namespace fv
