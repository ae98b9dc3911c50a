#include "textedit/caret/letter_runs.h"

#include <utility>

#include "text/stories/range_attributes.h"
#include "text/stories/story_cursor.h"

namespace fv {

std::vector<LetterRun> letterRuns(PageObject* text) {
  std::vector<LetterRun> runs;
  const TextReading reading(text);
  CursorToTextStart(*reading);
  bool begins = true;
  for (int letter = 0; wordKind(reading->cursor.word) != WordKind::End; ApplyCursorWord(*reading)) {
    const bool isLetter = !(reading->cursor.word & 0x8000);
    const bool endsParagraph = !isLetter && isBreak(*reading, BreakKind::ParagraphEnd);
    if ((isLetter && begins) || (endsParagraph && (runs.empty() || runs.back().endsParagraph)))
      runs.push_back({text, letter, letter, false, reading->cursor.attributes});
    if (isLetter) runs.back().end = ++letter;
    if (endsParagraph) runs.back().endsParagraph = true;
    begins = !isLetter;
  }
  return runs;
}

static std::int32_t placeOfLetter(const StoryWords& words, int letter) {
  std::int32_t i = 0;
  for (; i < words.size() - 1; i += itemLength(words[i])) {
    if (!(words[i] & 0x8000) && letter-- == 0) break;
  }
  return i;
}

TextAttributes lookNow(const LetterRun& run) {
  const TextReading reading(run.text);
  CursorToWord(*reading, placeOfLetter(reading->text->words, run.first));
  return reading->cursor.attributes;
}

void setOnLetters(const LetterRun& run, StoryCode code, const CodeArguments& value) {
  const TextReading reading(run.text);
  const StoryWords& words = reading->text->words;
  reading->editing = TextEditing::Selection;
  reading->selectionStart = placeOfLetter(words, run.first);
  reading->selectionEnd = placeOfLetter(words, run.end - 1) + 1;
  setRangeAttribute(*reading, code, value);
}

}  // namespace fv
