// Words whose letters change where a line breaks them, as "Schiffahrt" becomes "Schiff-fahrt", and back.
#pragma once

#include "text/word_breaks.h"

namespace fv {

// Gives the word its changed spelling in the story, and the place of the first letter behind the break; none when the
// text has no room for it. The state's cursor moves.
std::optional<std::int32_t> ApplyRespelledBreak(TextState& state, const BreakWord& word, const WordBreak& found);

enum class Restored { Word, Rest };  // the rest of a word that began on a line before

// The letters from there to the word's end get their own spelling back, as far as the dictionary knows it. False when
// nothing changed.
bool restoreSpelling(TextState& state, std::int32_t from, Restored part);

}  // namespace fv
