#include "text/stories/smart_quotes.h"

#include <algorithm>

#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/flow/frame_text_walks.h"
#include "text/flow/text_parts.h"
#include "text/stories/attribute_changes.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

namespace fv {

TypingOptions& typingOptions() { return session().part<TypingOptions>(); }

namespace {

// Each straight quote has its opening and its closing one at twice its place.
struct QuotePairs {
  std::string straight = latinOfUtf8(LoadStringRes(StringId::StraightQuotes));
  std::string typographic = latinOfUtf8(LoadStringRes(StringId::TypographicQuotes));
};
const QuotePairs& quotes() { return session().part<QuotePairs>(); }

// A break counts as a control character. A column may begin within a word.
std::uint8_t characterBefore(PageObject* text, std::int32_t place) {
  {
    const TextReading reading(text);
    reading->cursor.position = place;
    bool found = StepToPreviousChar(*reading);
    if (found && isBreak(*reading, BreakKind::Cut)) found = StepToPreviousChar(*reading);
    if (found) return GetStoryWordKind(*reading) == WordKind::Break ? 0 : textCharacter(reading->cursor.word);
  }
  PageObject* before = continuesBlock(text) ? textBefore(text) : nullptr;
  return before ? characterBefore(before, before->as<TextData>()->words.size() - 1) : 0;
}

std::uint8_t characterBeforeTextCursor() {
  const TextState& edited = currentTextState();
  if (!edited.object) return 0;
  return characterBefore(edited.object,
                         edited.editing == TextEditing::None ? edited.cursor.position : edited.selectionStart);
}

}  // namespace

bool IsStraightQuote(std::uint8_t character) { return quotes().straight.find(char(character)) != std::string::npos; }

std::uint8_t SmartQuoteConvert(std::uint8_t character, std::uint8_t before) {
  const std::size_t quote = quotes().straight.find(char(character));
  if (quote == std::string::npos || quote * 2 + 1 >= quotes().typographic.size()) return character;
  if (before == 0) before = characterBeforeTextCursor();
  // An opening quote stands at an even place.
  const std::size_t quoteBefore = quotes().typographic.find(char(before));
  const bool opens = before <= ' ' || before == '(' || before == '[' || before == '{' ||
                     (quoteBefore != std::string::npos && quoteBefore % 2 == 0);
  return std::uint8_t(quotes().typographic[quote * 2 + (opens ? 0 : 1)]);
}

std::uint8_t straightQuote(std::uint8_t character) {
  const std::size_t quote = quotes().typographic.find(char(character));
  return quote == std::string::npos ? character : std::uint8_t(quotes().straight[quote / 2]);
}

std::string SmartQuoteString(std::string text) {
  if (!typingOptions().smartQuotes) return text;
  std::uint8_t before = ' ';
  for (char& character : text) {
    character = char(SmartQuoteConvert(std::uint8_t(character), before));
    before = std::max<std::uint8_t>(std::uint8_t(character), 1);
  }
  return text;
}

}  // namespace fv
