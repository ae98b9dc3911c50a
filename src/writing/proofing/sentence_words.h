// The words of a sentence as rules compare them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

struct SentenceWord {
  int start = 0;
  std::string_view text;  // with apostrophes and hyphens inside
  std::string lower;      // in small letters, apostrophes straight

  int end() const { return start + int(text.size()); }
};
std::vector<SentenceWord> wordsOfSentence(std::string_view sentence);

bool beginsWithCapital(std::string_view word);

}  // namespace fv
