#include "writing/proofing/sentence_words.h"

#include <algorithm>
#include <cstdint>

#include "platform/files/code_page.h"
#include "platform/files/dictionary_letters.h"
#include "shared/word_letters.h"

namespace fv {

static bool joinsLetters(char letter) { return letter == '\'' || letter == '\x92' || letter == '-'; }

std::vector<SentenceWord> wordsOfSentence(std::string_view sentence) {
  std::vector<SentenceWord> words;
  for (std::size_t at = 0; at < sentence.size();) {
    if (!isWordLetter(sentence[at])) {
      ++at;
      continue;
    }
    std::size_t end = at + 1;
    const auto goesOn = [&] {
      if (end < sentence.size() && isWordLetter(sentence[end])) return true;
      return end + 1 < sentence.size() && joinsLetters(sentence[end]) && isWordLetter(sentence[end + 1]);
    };
    while (goesOn()) ++end;
    const std::string_view text = sentence.substr(at, end - at);
    SentenceWord& word = words.emplace_back(int(at), text, loweredLetters(text));
    std::ranges::replace(word.lower, '\x92', '\'');
    at = end;
  }
  return words;
}

bool beginsWithCapital(std::string_view word) {
  return !word.empty() && lowerCase(std::uint8_t(word[0])) != std::uint8_t(word[0]);
}

}  // namespace fv
