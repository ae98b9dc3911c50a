// Moving through a story. Steps are what composition, drawing and editing spend their time in, so they are inline; only
// codes cost more.
#pragma once

#include <string>
#include <vector>

#include "text/stories/code_interpreter.h"
#include "text/stories/text_state.h"

namespace fv {

enum class WordKind : std::int8_t {
  Break = -3,  // given only by what looks for letters: a code that ends a line
  End = -1,
  Letter = 0,
  Space = 1,  // a tab too
  Code = 2,
  Block = 3,
};

constexpr WordKind wordKind(StoryWord word) {
  return isCode(word, StoryCode::StoryEnd) ? WordKind::End : WordKind(word >> 14);
}

// Reads the word at the cursor again, after it was moved or the story was changed.
inline WordKind ClassifyStoryWord(TextState& state) {
  TextCursor& cursor = state.cursor;
  cursor.word = state.wordAt(cursor.position);
  return wordKind(cursor.word);
}

// As ClassifyStoryWord, but codes that end a line are breaks.
WordKind GetStoryWordKind(const TextState& state);
// The story's end too.
bool IsBreakCode(const TextState& state);
bool isBreak(const TextState& state, BreakKind kind);

// The text under a condition that is not shown.
inline bool IsWordHidden(const TextState& state) {
  const std::int16_t condition = state.cursor.attributes.condition;
  return condition != 0 && !(condition & state.shownConditions) && !(state.cursor.word & 0x8000);
}

// ---- Steps. None goes beyond the story's end.

// Past the word and its arguments, without applying a code.
inline WordKind AdvanceCursorWord(TextState& state) {
  TextCursor& cursor = state.cursor;
  if (wordKind(cursor.word) == WordKind::End) return WordKind::End;
  cursor.position += itemLength(cursor.word);
  return ClassifyStoryWord(state);
}

// Past the word, of which a code is applied. Also comes to hidden words.
inline WordKind ApplyCursorWord(TextState& state) {
  if (isCodeWord(state.cursor.word) && isInterpreted(codeOf(state.cursor.word))) StoryCodeInterpreter(state);
  return AdvanceCursorWord(state);
}

// To the next word that shows, or the next code.
inline WordKind StepCursorForward(TextState& state) {
  WordKind kind = ApplyCursorWord(state);
  while (IsWordHidden(state)) kind = ApplyCursorWord(state);
  return kind;
}

// The same without applying codes, but for those that hide words.
WordKind SkipCursorWord(TextState& state);

// To the next letter, space, break or the end.
WordKind ApplyToNextChar(TextState& state);
// To the next code, or the next one of a kind; false at the end.
bool SkipToNextCode(TextState& state);
bool SkipToNextCode(TextState& state, StoryCode code);

// To the letter, space or break before, with the attributes in force there. False at the start of the text.
bool StepToPreviousChar(TextState& state);

// ---- Moves

void CursorToStoryStart(TextState& state);  // behind the story's first code
void CursorToStoryEnd(TextState& state);    // on its end code

// To the first letter, space or break of the text, with the attributes in force there and nothing on the line.
WordKind CursorToTextStart(TextState& state);
// To any word, with the attributes in force in front of it.
void CursorToWord(TextState& state, std::int32_t position);

// Over spaces that are not tabs.
WordKind CursorToCode103(TextState& state);

// ---- Questions about the text at the cursor

// Behind the code that opens the next paragraph; false when there is none.
bool NextParagraphStart(TextState& state);
// What a dropped capital shows: the signs in front of a paragraph's first letter or digit, and this one. The cursor
// stands at the start of the text of the paragraph.
std::string ReadLeadingChars(const TextState& state);

// The story shows no text; no-break spaces do not count. (The name is older than what it tells.)
bool IsTextStateInStory(const TextState& state);

// The letters between each code with this condition and the next one of its kind; also of a part between two items.
std::vector<std::string> textsUnderCondition(const PageObject* text, int condition, std::int32_t first = 0,
                                             std::int32_t end = StoryWords::MaxWords);

}  // namespace fv
