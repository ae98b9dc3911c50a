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
  std::vector<int> levels;        // of Formality, at which it is on unless the user has said otherwise
};
std::span<const RuleType> ruleTypes();  // that can be checked in the publication's language

struct RuleStates {
  std::set<int> typesOff;
  std::set<std::pair<int, int>> rulesOff;  // type and rule: what Ignore Rule names
};

struct ProofError {
  int kind = 0, rule = 0, start = 0, length = 0;  // places in the sentence, as it came
  int replacedStart = 0, replacedLength = 0;      // 0: all of the above
  bool deletes = false;                           // that range goes, as the second of two equal words
  // For the whole range, so that looks stay where only the letters that differ are replaced. Of a misspelt word (kind
  // 1) none: its speller's suggestions take a while, and only the word that is shown needs them.
  std::vector<std::string> alternatives;
  std::string message, explanation;  // UTF-8
};

enum class CheckLevel { Spelling = 12, Grammar = 13, All = 14 };  // kinds up to 50, up to 150, all
// By their places. In a list a sentence goes on over several paragraphs.
std::vector<ProofError> checkSentence(std::string_view sentence, CheckLevel level, const RuleStates& states,
                                      std::string_view paragraphBefore = {});

}  // namespace fv
