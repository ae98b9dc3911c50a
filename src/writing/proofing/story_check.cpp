#include "writing/proofing/story_check.h"

#include <algorithm>
#include <utility>

#include "docfile/proof_language.h"
#include "model/shown_page.h"
#include "shared/busy_cursor.h"
#include "shared/story_signs.h"
#include "writing/stories/story_window.h"

namespace fv {

void StoryCheck::begin(const CheckRange& range, CheckLevel level, RuleStates states) {
  *this = {};
  level_ = level;
  states_ = std::move(states);
  run_.begin(range, level == CheckLevel::Spelling ? PassUnit::Words : PassUnit::Sentences);
}

void StoryCheck::end() {
  openEditor()->closePass();
  openEditor()->endPass();
}

std::string StoryCheck::sentence() const {
  return chunk_.substr(std::size_t(sentence_.start), std::size_t(sentence_.length));
}

std::string StoryCheck::wrongText() const {
  std::string text = sentence().substr(std::size_t(error().start), std::size_t(error().length));
  std::erase(text, sign::IndexMark);
  return text;
}

CheckStep StoryCheck::findNext(const Dialog& asking, int mostSentences) {
  const BusyScope busy;
  while (errors_.empty()) {
    if (const auto next = nextSentence(chunk_, sentence_.start + sentence_.length)) {
      if (mostSentences-- == 0) return CheckStep::Paused;
      sentence_ = *next;
      ignored_.clear();
      checkAgain();
    } else if (std::optional<std::string> chunk = openEditor()->nextChunk()) {
      chunkBefore_ = std::exchange(chunk_, std::move(*chunk));
      sentence_ = {};
    } else if (run_.goOn(asking)) {
      chunk_.clear();  // another story, or this one from its start
    } else {
      openEditor()->endPass();
      return CheckStep::Done;
    }
  }
  openEditor()->selectInChunk(sentence_.start + error().start, error().length);
  return CheckStep::Found;
}

void StoryCheck::checkAgain() {
  errors_ = checkSentence(sentence(), level_, states_, chunkBefore_);
  std::erase_if(errors_, [this](const ProofError& error) {
    return std::ranges::find(ignored_, Place{error.kind, error.start, error.length}) != ignored_.end();
  });
}

void StoryCheck::ignore() {
  ignored_.push_back({error().kind, error().start, error().length});
  errors_.erase(errors_.begin());
}

void StoryCheck::learn() { addPersonalWord(openPublication(), wrongText()) ? checkAgain() : ignore(); }

void StoryCheck::ignoreRule() {
  states_.rulesOff.emplace(error().kind, error().rule);
  checkAgain();
}

void StoryCheck::skipSentence() { errors_.clear(); }

// ---- Changes

void StoryCheck::correct(std::string_view by) {
  const ProofError& wrong = error();
  const bool hasOwnRange = wrong.replacedLength > 0;
  replace(hasOwnRange ? wrong.replacedStart : wrong.start, hasOwnRange ? wrong.replacedLength : wrong.length, by);
}

void StoryCheck::correctForGood(std::string_view by) {
  const int start = std::min(error().start, error().replacedLength > 0 ? error().replacedStart : error().start);
  const int behind =
      sentence_.length - std::max(error().start + error().length, error().replacedStart + error().replacedLength);
  correct(by);
  std::erase_if(errors_, [&](const ProofError& error) {
    const bool isOld = error.start >= start && error.start + error.length <= sentence_.length - behind;
    if (isOld) ignored_.push_back({error.kind, error.start, error.length});
    return isOld;
  });
}

void StoryCheck::replace(int start, int length, std::string_view by) {
  std::string old = sentence().substr(std::size_t(start), std::size_t(length));
  const auto marks = std::ranges::count(old, sign::IndexMark);  // which the editor puts behind the new text
  // One letter stays in the range, whose look what is put in takes.
  while (old.size() > 1 && !by.empty() && old.front() == by.front()) {
    old.erase(0, 1), by.remove_prefix(1);
    ++start;
  }
  while (marks == 0 && old.size() > 1 && !by.empty() && old.back() == by.back()) old.pop_back(), by.remove_suffix(1);
  const std::string now = std::string(by) + std::string(std::size_t(marks), sign::IndexMark);
  openEditor()->replaceInChunk(sentence_.start + start, int(old.size()), by);
  chunk_.replace(std::size_t(sentence_.start + start), old.size(), now);
  const int longer = int(now.size()) - int(old.size());
  sentence_.length += longer;
  for (Place& place : ignored_) {
    if (place.start >= start + int(old.size())) place.start += longer;
  }
  checkAgain();
}

}  // namespace fv
