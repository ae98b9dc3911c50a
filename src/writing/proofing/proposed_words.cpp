/*
 * Gathers the dictionary's suggestions for a wrong word and moves the likeliest to the front.
 * Comparisons are made in small letters, and the words themselves stay as they are.
 */
#include "writing/proofing/proposed_words.h"

#include <algorithm>

#include "docfile/proof_language.h"
#include "model/doors.h"
#include "platform/files/code_page.h"
#include "platform/files/spelling.h"
#include "shared/letter_case.h"
#include "writing/stories/auto_correct.h"

namespace fv {

static std::string lowered(std::string_view word) {
  std::string letters(word);
  std::ranges::transform(letters, letters.begin(), [](char letter) { return char(lowerCase(std::uint8_t(letter))); });
  return letters;
}

// Without apostrophes, and with no letter doubled.
static std::string bare(std::string letters) {
  // "dont" and "don't" both give "dont", "leter" and "letter" both give "leter".
  std::erase(letters, '\'');
  letters.erase(std::ranges::unique(letters).begin(), letters.end());
  return letters;
}

static bool haveChangedPlaces(std::string_view word, std::string_view other) {
  const auto [at, otherAt] = std::ranges::mismatch(word, other);
  const auto left = word.end() - at;
  // For "teh" and "the" the first difference is at 1, two letters are left and they match
  // crosswise. Equal words have none left and give false; the lengths are compared before the
  // second letters are read.
  return word.size() == other.size() && left > 1 && at[0] == otherAt[1] && at[1] == otherAt[0] &&
         std::equal(at + 2, word.end(), otherAt + 2);
}

static bool differsBySlip(const std::string& wrong, const std::string& word) {
  return bare(wrong) == bare(word) || haveChangedPlaces(wrong, word);
}

std::vector<std::string> proposedWords(std::string_view wrong) {
  Speller* const dictionary = speller(openPublication());
  if (!dictionary) return {};
  std::vector<std::string> words = dictionary->suggestions(wrong);
  const std::string letters = lowered(wrong);
  // Few miss the first letter.
  std::ranges::stable_partition(words, [&](const std::string& word) {
    return differsBySlip(letters, lowered(word)) && lowered(word).front() == letters.front();
  });
  for (const auto& [known, right] : autoCorrections().words) {
    if (lowered(known) != letters) continue;
    const std::string correction = withCapitalsOf(wrong, right);
    // Removed first, so that a correction the dictionary also suggests isn't listed twice.
    std::erase(words, correction);
    words.insert(words.begin(), correction);
  }
  return words;
}

}  // namespace fv
