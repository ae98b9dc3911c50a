#include "shared/word_letters.h"

#include <algorithm>

#include "platform/files/code_page.h"
#include "shared/story_signs.h"

namespace fv {

bool isGap(char letter) {
  return letter == ' ' || letter == '\t' || letter == '\xa0' || isFixedSpace(letter) || endsLine(letter);
}

std::string withoutOuterGaps(std::string_view text) {
  const auto first = std::ranges::find_if_not(text, isGap);
  return {first, std::find_if_not(text.rbegin(), std::reverse_iterator(first), isGap).base()};
}

bool isSeparator(char letter) {
  constexpr std::string_view Others = "/\x95\x96\x97\xb6\xbb\xbf";  // the first ones are a bullet and two dashes
  return isGap(letter) || letter == sign::Field || Others.find(letter) != Others.npos;
}

static bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }

static bool isLetter(char letter) {
  const std::uint8_t code = std::uint8_t(letter);
  return lowerCase(code) != upperCase(code) || code == 0xDF;
}

bool isWordLetter(char letter) { return isLetter(letter) || isDigit(letter); }

// The full stop of "J.", "U.S.", of "3. Mai" and of three dots ends none.
bool endsSentence(std::string_view text, const std::function<bool(std::string_view word)>& isRight) {
  // Words for a speller, too: with the first ones a sentence goes on, and behind the others stands a name or a number.
  constexpr std::string_view Abbreviations[] = {"al",  "approx", "ca",   "cf", "etc", "incl", "vs", "Dr",
                                                "Mrs", "Mr",     "Prof", "St", "Abb", "Nr",   "Fig"};
  std::size_t start = text.size() - 1;
  while (start > 0 && isWordLetter(text[start - 1])) --start;
  const std::string_view withStop = text.substr(start), word = withStop.substr(0, withStop.size() - 1);
  if (word.empty()) return !text.ends_with("..");
  if (word.size() == 1 && isLetter(word[0])) return false;
  if (word.size() < 3 && std::ranges::all_of(word, isDigit)) return false;
  if (std::ranges::find(Abbreviations, word) != std::end(Abbreviations)) return false;
  return isRight(word) || !isRight(withStop);  // others, such as "usw.", are known only with it
}

}  // namespace fv
