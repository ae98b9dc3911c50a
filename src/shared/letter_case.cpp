#include "shared/letter_case.h"

#include <algorithm>

#include "platform/files/code_page.h"
#include "platform/files/dictionary_letters.h"
#include "shared/word_letters.h"

namespace fv {

static char upper(char letter) { return char(upperCase(std::uint8_t(letter))); }

static std::string raised(std::string text) {
  std::ranges::transform(text, text.begin(), upper);
  return text;
}

Capitals capitalsOf(std::string_view word) {
  const std::string lower = loweredLetters(word);
  if (word == lower) return Capitals::None;
  if (word.size() > 1 && word == raised(std::string(word))) return Capitals::All;
  return word[0] != lower[0] && word.substr(1) == lower.substr(1) ? Capitals::First : Capitals::Mixed;
}

std::string withCapital(std::string text) {
  const auto first = std::ranges::find_if(text, isWordLetter);
  if (first != text.end()) *first = upper(*first);
  return text;
}

std::string withCapitalsOf(std::string_view word, std::string text) {
  const Capitals capitals = capitalsOf(word);
  if (capitals == Capitals::All) return raised(std::move(text));
  return capitals == Capitals::First ? withCapital(std::move(text)) : text;
}

}  // namespace fv
