#include "writing/proofing/skipped_words.h"

#include <algorithm>

#include "text/stories/story_codes.h"

namespace fv {

bool isSkipped(std::string_view word, const SpellingOptions& options) {
  const auto count = [word](CharacterClass kind) {
    return std::ranges::count_if(word, [kind](char letter) { return characterClass(std::uint8_t(letter)) == kind; });
  };
  const auto capitals = count(CharacterClass::Capital);
  if (options.allCapitals && capitals > 0 && count(CharacterClass::Small) == 0) return true;
  if (options.withNumbers && count(CharacterClass::Digit) > 0) return true;
  const bool beginsWithCapital = !word.empty() && characterClass(std::uint8_t(word[0])) == CharacterClass::Capital;
  return options.initialCapitals && !options.allCapitals && capitals == 1 && beginsWithCapital;
}

}  // namespace fv
