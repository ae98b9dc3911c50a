// How strict checks are, what they ignore, and how much they read.
#pragma once

#include "storyeditor/story_editor.h"
#include "writing/proofing/grammar_rules.h"

namespace fv {

enum class Formality { Formal = 3, Standard = 4, Informal = 5 };
// Both as the files of the publication's language have them.
Formality& formality();
RuleStates& ruleStates(Formality level);
RuleStates usualRuleStates(Formality level);
void storeProofOptions();  // after a change of these

struct SpellingOptions {  // what is ignored
  bool repeatedWords = false, withNumbers = false, initialCapitals = false, allCapitals = false;
};
SpellingOptions& spellingOptions();

struct CheckRange {
  PassRange part = PassRange::WholeStory;
  bool allStories = false;
  friend bool operator==(const CheckRange&, const CheckRange&) = default;
};
CheckRange& checkRange();

}  // namespace fv
