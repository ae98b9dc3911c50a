// Typographic quotes in place of straight ones and back, and small questions about lists and marks in a story.
#pragma once

#include <cstdint>
#include <string>

#include "text/text_state.h"

namespace fv {

struct QuoteFlags {
  enum { StartOrSpaceOpens = 1, Straighten = 2 };
};

bool IsStraightQuote(std::uint8_t character);
// By the letter before it; 0 takes the one before the text cursor.
std::uint8_t SmartQuoteConvert(std::uint8_t character, std::uint8_t before, int flags = 0);
// Texts in the code page of stories.
std::string SmartQuoteString(std::string text);
std::string StraightQuoteString(std::string text);

// Do two paragraphs belong to one list, or show the same capital?
bool CompareAttributeSpec(const BulletFormat& a, const BulletFormat& b);
bool CompareAttributeSpecExact(const DropCapFormat& a, const DropCapFormat& b);

// The first word with the text cursor's mark; 0 without one.
std::int32_t FindStoryMarker(PageObject* text, bool clear);

// Rescales the sizes or distances that the story's codes hold, by the group of FramePageFlags.
void ScaleStoryCodes(PageObject* text, int scale, std::uint32_t group);

}  // namespace fv
