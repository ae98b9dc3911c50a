#include "textedit/typing.h"

#include <algorithm>
#include <vector>

#include "shared/strings.h"
#include "text/reflow_queue.h"
#include "text/smart_quotes.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"
#include "textedit/caret_editing.h"
#include "textedit/edit_hooks.h"
#include "textedit/text_deletion.h"

namespace fv {

static constexpr StoryWord EmptyParagraph[] = {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::ParagraphStart),
                                               codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::ParagraphEnd)};

// A text that nothing was ever written in has no paragraph yet.
static void openParagraph(TextState& state) {
  const StoryWords& words = state.text->words;
  for (std::int32_t i = 0; i < words.size(); i += itemLength(words[i])) {
    if (breakAt(words, i) == BreakKind::ParagraphStart) return;
  }
  CursorToStoryEnd(state);
  if (PutStoryWords(state, EmptyParagraph)) state.selectionStart = words.size() - 3;
}

// Calls write(state) with the cursor at the caret, in place of a selection. The caret goes behind what was written.
template <class Write>
static bool writeAtCaret(int words, Write write) {
  static constexpr int RoomForCodes = 64;
  if (!editedText() || words <= 0) return false;
  const MovesUp others;
  const bool replaces = hasTextSelection();
  if (storyRoom(currentTextState()) < words + (replaces ? 0 : RoomForCodes)) return false;
  if (replaces) DeleteTextSelection();
  const TextEditStep step;
  TextState& state = currentTextState();
  openParagraph(state);
  const std::int32_t place = state.selectionStart, before = state.text->words.size();
  state.cursor.position = place;
  ClassifyStoryWord(state);
  write(state);
  state.selectionStart = place + state.text->words.size() - before;
  return state.text->words.size() > before;
}

// ---- Letters

static std::uint8_t typographic(std::uint8_t character, std::uint8_t before, TypedQuotes quotes) {
  const bool wanted = quotes == TypedQuotes::Typographic && typingOptions().smartQuotes;
  return wanted && IsStraightQuote(character) ? SmartQuoteConvert(character, before) : character;
}

bool TextEditInsertChar(std::uint8_t character, TypedQuotes quotes) {
  if (!editedText()) return false;
  const MovesUp others;
  std::string typed(1, char(character));
  editHooks().typedAhead(typed, int(typed.size()));
  if (hasTextSelection() && characterClass(character) != CharacterClass::Control) DeleteTextSelection();
  std::vector<StoryWord> words;
  std::uint8_t before = 0;
  for (const char each : typed) {
    const std::uint8_t letter = std::uint8_t(each);
    if (characterClass(letter) == CharacterClass::Control) continue;
    words.push_back(textWord(typographic(letter, before, quotes)));
    before = textCharacter(words.back());
  }
  return writeAtCaret(int(words.size()), [&](TextState& state) { PutStoryWords(state, words); });
}

bool insertParagraphEnd() {
  return writeAtCaret(4, [](TextState& state) { PutParagraphEnd(state); });
}

bool InsertLineBreak() {
  static constexpr StoryWord Break[] = {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::Line)};
  return writeAtCaret(2, [](TextState& state) { PutStoryWords(state, Break); });
}

// ---- Longer texts

bool insertText(std::string_view text) {
  static constexpr int WordsOfLineEnd = 4;
  const int lineEnds = int(std::ranges::count(text, '\n'));
  return writeAtCaret(int(text.size()) + lineEnds * (WordsOfLineEnd - 1),
                      [&](TextState& state) { PutStoryString(state, text); });
}

bool insertWords(std::span<const StoryWord> words) {
  return writeAtCaret(int(words.size()), [&](TextState& state) {
    CursorToWord(state, state.cursor.position);
    const TextAttributes behind = state.cursor.attributes;
    if (PutStoryWords(state, words)) writeChangesTo(state, state.cursor.position, behind);
  });
}

bool InsertTextField(int kind, int variant, bool asField) {
  enum { Value = 2, OnScreen = 3 };
  const PageObject* text = editedText();
  if (!text) return false;
  const std::optional<std::string> shown = flowHost().fieldText(*text, kind, variant, asField ? OnScreen : Value);
  if (!shown || shown->empty()) return false;
  endTypingStep();
  const auto putField = [&](TextState& state) { PutStoryField(state, kind, variant, *shown); };
  const bool inserted = asField ? writeAtCaret(int(shown->size()) + 4, putField) : insertText(*shown);
  endTypingStep();
  return inserted;
}

bool InsertCodedText(int mark, std::string_view text) {
  const auto code = [](int value) {
    return std::vector<StoryWord>{codeWord(int(StoryCode::Condition), 1), StoryWord(value)};
  };
  return writeAtCaret(int(text.size()) + 4, [&](TextState& state) {
    PutStoryWords(state, code(mark));
    PutStoryString(state, text);
    PutStoryWords(state, code(0));
  });
}

// ---- Marks

bool ToggleCharMark(HyphenMark mark) {
  if (!hasTextCaret()) return false;
  TextState& state = currentTextState();
  const TextItem item = itemsAround(*state.text, state.selectionStart).behind;
  if (item.kind != TextItem::Letter) return false;
  const TextEditStep step;
  const StoryWord letter = state.wordAt(item.first);
  const bool set = hyphenMark(letter) != mark;
  const StoryWord marked = withHyphenMark(letter, set ? mark : HyphenMark::None);
  RemoveStoryWords(state, item.first, 1);  // so that all who keep places or lines of the text hear of it
  state.cursor.position = item.first;
  ClassifyStoryWord(state);
  PutStoryWords(state, {&marked, 1});
  return set;
}

}  // namespace fv
