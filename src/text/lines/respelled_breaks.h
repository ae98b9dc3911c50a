// Words whose letters change where a line breaks them, as "Schiffahrt" becomes "Schiff-fahrt". The story keeps the
// word's own letters; only the lines show others.
#pragma once

#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "text/stories/text_state.h"

namespace fv {

// A word with the letters that a break gives it, so many of them in front of the break: how its own letters are shown,
// and how many of them stand on the first line. None when more would change than a line can tell.
std::optional<std::pair<int, BrokenSpelling>> spellingAtBreak(std::string_view word, std::string_view changedWord,
                                                              int before);

// Where a column ends in such a word, the codes with which one text object closes and the next one opens hold what each
// of them shows, behind their kind.
std::vector<StoryWord> breakWords(BreakKind kind, const ShownLetters& shown);
ShownLetters shownLetters(const StoryWords& words, std::int32_t breakCode);

// Older stories hold broken words with the letters that their lines showed. They get their own back, as far as the
// dictionary knows them. False when nothing changed.
bool restoreSpellings(StoryWords& words);

}  // namespace fv
