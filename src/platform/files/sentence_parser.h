// Which words of a sentence join to a whole one. Letters are those of stories, as in spelling.h.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

namespace fv {

struct ParsedSentence {
  bool whole = false;
  double cost = 0;
  std::vector<int> leftOut;  // where words begin that join to nothing; empty when whole
};

class SentenceParser {
 public:
  virtual ~SentenceParser() = default;
  virtual ParsedSentence parse(std::string_view sentence, bool tellsLeftOut = false) = 0;
};
std::unique_ptr<SentenceParser> openSentenceParser(std::string_view language);  // null: none here

}  // namespace fv
