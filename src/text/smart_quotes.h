// Typographic quotes in place of straight ones and back, and small questions about lists and marks in a story. All
// texts here have the letters of stories.
#pragma once

#include <cstdint>
#include <string>

#include "text/text_state.h"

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
std::string StraightQuoteString(std::string text);

// Do two paragraphs show the same kind of list, or the same capital?
bool CompareAttributeSpec(const BulletFormat& a, const BulletFormat& b);
bool CompareAttributeSpecExact(const DropCapFormat& a, const DropCapFormat& b);

// The first word that carries the mark of the text cursor; 0 without one.
std::int32_t FindStoryMarker(PageObject* text, bool clear);

// Rescales what the codes of a text hold, by a group of FramePageFlags and a scale in thousandths.
void ScaleStoryCodes(PageObject* text, int scale, std::uint32_t group);

}  // namespace fv
