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

// Single ones are mostly apostrophes, which look alike everywhere.
struct DoubleQuotes {
  std::string_view language, opening, closing;
};
constexpr DoubleQuotes OtherThanEnglish[] = {
    {"de_CH", "«", "»"}, {"de", "„", "“"}, {"fr", "«\u00A0", "\u00A0»"},
    {"is", "„", "“"},    {"nb", "«", "»"}, {"nn", "«", "»"},
    {"fi", "”", "”"},    {"sv", "”", "”"},
};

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

std::string SmartQuoteConvert(std::uint8_t character, std::uint8_t before) {
  static constexpr std::string_view Opening = "([{\x84\x91\x93\xA0\xAB";  // brackets, quotes and their blank
  const std::size_t quote = quotes().straight.find(char(character));
  if (quote == std::string::npos || quote * 2 + 1 >= quotes().typographic.size()) return {char(character)};
  if (before == 0) before = characterBeforeTextCursor();
  const std::string language = typingOptions().language();
  const DoubleQuotes* own = std::ranges::find_if(
      OtherThanEnglish, [&language](const DoubleQuotes& each) { return language.starts_with(each.language); });
  const bool isOwn = own != std::end(OtherThanEnglish);
  // What closes in German opens in English.
  const bool isClosed = isOwn && latinOfUtf8(own->closing).back() == char(before);
  const bool opens = !isClosed && (before <= ' ' || Opening.find(char(before)) != Opening.npos);
  if (isOwn && character == '"') return latinOfUtf8(opens ? own->opening : own->closing);
  return {quotes().typographic[quote * 2 + (opens ? 0 : 1)]};
}

std::uint8_t straightQuote(std::uint8_t character) {
  const std::size_t quote = quotes().typographic.find(char(character));
  return quote == std::string::npos ? character : std::uint8_t(quotes().straight[quote / 2]);
}

std::string SmartQuoteString(std::string_view text) {
  if (!typingOptions().smartQuotes) return std::string(text);
  std::string typed;
  for (const char character : text) {
    const std::uint8_t before = typed.empty() ? ' ' : std::uint8_t(typed.back());
    typed += SmartQuoteConvert(std::uint8_t(character), std::max<std::uint8_t>(before, 1));
  }
  return typed;
}

}  // namespace fv
