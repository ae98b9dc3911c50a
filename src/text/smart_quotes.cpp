#include "text/smart_quotes.h"

#include <algorithm>

#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/attribute_changes.h"
#include "text/code_interpreter.h"
#include "text/frame_text_walks.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"
#include "text/text_parts.h"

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

std::string StraightQuoteString(std::string text) {
  std::ranges::transform(text, text.begin(),
                         [](char character) { return char(straightQuote(std::uint8_t(character))); });
  return text;
}

// ---- Lists and dropped capitals

bool CompareAttributeSpec(const BulletFormat& a, const BulletFormat& b) {
  constexpr int Bulleted = 1, Numbered = 2, NumberStyle = 0x70;
  const int difference = a.kind ^ b.kind;
  if (difference & (Bulleted | Numbered)) return false;
  if (!(a.kind & (Bulleted | Numbered))) return true;
  const bool sameSign = a.kind & Bulleted ? !(difference & ~NumberStyle) && a.character == b.character
                                          : !(difference & NumberStyle) && a.punctuation == b.punctuation;
  return sameSign && a.font == b.font && a.size == b.size && a.firstLineIndent == b.firstLineIndent &&
         a.allLinesIndent == b.allLinesIndent;
}

bool CompareAttributeSpecExact(const DropCapFormat& a, const DropCapFormat& b) {
  constexpr int On = 1;
  if (!(a.flags & On) && !(b.flags & On)) return true;
  return a.flags == b.flags && a.font == b.font && a.lines == b.lines && a.distance == b.distance;
}

// ---- Stories

std::int32_t FindStoryMarker(PageObject* object, bool clear) {
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text) return 0;
  for (int i = 0; i < text->words.size(); i += itemLength(text->words[i])) {
    const StoryWord word = text->words[i];
    if (isBlockWord(word) || !(word & WordMarks::Cursor)) continue;
    if (clear) text->words.set(i, StoryWord(word & ~WordMarks::Cursor));
    return i;
  }
  return 0;
}

void ScaleStoryCodes(PageObject* object, int scale, std::uint32_t group) {
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text || scale == 1000) return;
  const TextReading reading(object);
  TextState& state = *reading;
  const TextAttributes start = state.textStart.attributes;
  forEachStoryCode(text->words, [&](StoryCode code, int place) {
    if (!attributeField(code) || place >= text->words.size()) return;
    text->words.set(place, StoryWord(scaledCodeValue(code, std::int16_t(text->words[place]), group, scale)));
  });
  forEachTextState(object, readTextStart);
  // What the text has from the default attributes gets a code of its own.
  const std::pair<StoryCode, bool> inForce[] = {
      {StoryCode::Size, true},
      {StoryCode::WidthLength, start.widthMode == 0},
      {StoryCode::LeadingPercent, start.leadingMode == 1},
      {StoryCode::LeadingLength, start.leadingMode != 1},
      {StoryCode::SpaceBelowPercent, start.spaceBelowMode == 0},
      {StoryCode::SpaceBelowLength, start.spaceBelowMode != 0},
  };
  for (const auto& [code, used] : inForce) {
    const std::int16_t before = start.*attributeField(code), after = scaledCodeValue(code, before, group, scale);
    CursorToStoryStart(state);
    if (used && before != after && FindCodeInRun(state, code) < 0) PutStoryCodeArgs(state, code, {after});
  }
}

}  // namespace fv
