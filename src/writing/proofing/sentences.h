// A text as sentences.
#pragma once

#include <optional>
#include <string_view>

namespace fv {

struct Sentence {
  int start = 0, length = 0;
};
std::optional<Sentence> nextSentence(std::string_view chunk, int from);

}  // namespace fv
