// What is wrong in a sentence: spelling, own rules for every language, a parser for English.
#pragma once

#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace fv {

struct RuleType {
  int kind = 0;
  std::string name, explanation;  // UTF-8
};
std::span<const RuleType> ruleTypes();  // that can be checked in the publication's language

struct RuleStates {
  std::set<int> typesOff;
  std::set<std::pair<int, int>> rulesOff;  // type and rule: what Ignore Rule names
};

struct ProofError {
  int kind = 0, rule = 0, start = 0, length = 0;  // places in the sentence
  int replacedStart = 0, replacedLength = 0;
  bool deletes = false;  // that range goes, as the second of two equal words
  std::vector<std::string> alternatives;
  std::string message, explanation;  // UTF-8
};

enum class CheckLevel { Spelling = 12, Grammar = 13, All = 14 };
std::vector<ProofError> checkSentence(std::string_view sentence, CheckLevel level, const RuleStates& states);

}  // namespace fv
