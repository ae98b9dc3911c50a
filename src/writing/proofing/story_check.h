// A check goes through the text in the story editor sentence by sentence, and stops where something is wrong. What it
// stops at is selected there.
#pragma once

#include <limits>
#include <string>
#include <vector>

#include "writing/proofing/range_run.h"
#include "writing/proofing/sentences.h"

namespace fv {

enum class CheckStep { Found, Paused, Done };

class StoryCheck {
 public:
  void begin(const CheckRange& range, CheckLevel level, RuleStates states);
  // It pauses behind so many faultless sentences, and then goes on from there.
  CheckStep findNext(const Dialog& asking, int mostSentences = std::numeric_limits<int>::max());
  void end();  // where it stopped stays selected

  const ProofError& error() const { return errors_.front(); }
  std::string sentence() const;   // with the editor's marks
  std::string wrongText() const;  // without them

  void ignore();  // this place alone
  void learn();   // the word goes into the user's dictionary
  void ignoreRule();
  void skipSentence();
  // A range of the sentence, which is checked again; only letters that differ are replaced.
  void replace(int start, int length, std::string_view by);
  void correct(std::string_view by);         // what the error says is to be replaced
  void correctForGood(std::string_view by);  // what stands there then is right, whatever it is

  void stopAsking() { run_.stopAsking(); }  // it still goes through the rest

 private:
  void checkAgain();

  struct Place {
    int kind = 0, start = 0, length = 0;
    friend bool operator==(const Place&, const Place&) = default;
  };

  RangeRun run_;
  CheckLevel level_ = CheckLevel::All;
  RuleStates states_;
  std::string chunk_, chunkBefore_;  // paragraphs
  Sentence sentence_;
  std::vector<ProofError> errors_;  // that the user has not seen yet; the first one is shown
  std::vector<Place> ignored_;      // in this sentence
};

}  // namespace fv
