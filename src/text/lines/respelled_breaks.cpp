#include "text/lines/respelled_breaks.h"

#include <algorithm>

#include "text/lines/word_breaks.h"

namespace fv {

namespace {

// Letters at the end that two words have in common.
int sameEnd(std::string_view a, std::string_view b) {
  return int(std::ranges::mismatch(a.rbegin(), a.rend(), b.rbegin(), b.rend()).in1 - a.rbegin());
}
int sameStart(std::string_view a, std::string_view b) { return int(std::ranges::mismatch(a, b).in1 - a.begin()); }

bool show(ShownLetters& shown, int replaced, std::string_view letters) {
  if (letters.size() > std::size_t(ShownLetters::Most) || replaced > ShownLetters::Most) return false;
  shown.replaced = std::uint8_t(replaced);
  shown.count = std::uint8_t(letters.size());
  std::ranges::copy(letters, shown.letters.begin());
  return true;
}

}  // namespace

std::optional<std::pair<int, BrokenSpelling>> spellingAtBreak(std::string_view word, std::string_view changedWord,
                                                              int before) {
  const std::string_view start = changedWord.substr(0, std::size_t(before)), rest = changedWord.substr(start.size());
  const int same = sameEnd(rest, word), restOfWord = int(word.size()) - same;
  const int next = same == int(rest.size()) ? restOfWord : std::min(before, restOfWord);
  if (next <= 0 || next >= int(word.size())) return std::nullopt;
  const int kept = std::min(sameStart(start, word), next);
  BrokenSpelling spelling;
  const bool known = show(spelling.before, next - kept, start.substr(std::size_t(kept))) &&
                     show(spelling.behind, restOfWord - next, rest.substr(0, rest.size() - std::size_t(same)));
  if (!known) return std::nullopt;
  return std::pair(next, spelling);
}

std::vector<StoryWord> breakWords(BreakKind kind, const ShownLetters& shown) {
  std::vector<StoryWord> words{0, StoryWord(kind)};
  if (!shown.empty()) words.push_back(shown.replaced);
  for (const char letter : shown.text()) words.push_back(std::uint8_t(letter));
  words[0] = codeWord(int(StoryCode::Break), int(words.size()) - 1);
  return words;
}

ShownLetters shownLetters(const StoryWords& words, std::int32_t breakCode) {
  ShownLetters shown;
  const int arguments = std::min(codeArguments(words[breakCode]), words.size() - 1 - breakCode);
  if (arguments < 2) return shown;
  std::string letters;
  for (int i = 3; i <= arguments; ++i) letters += char(words[breakCode + i]);
  return show(shown, words[breakCode + 2], letters) ? shown : ShownLetters();
}

// ---- Older stories

static bool restoreSpelling(StoryWords& words, const std::vector<std::int32_t>& places) {
  std::string changed;
  BreakPoints points = 0;
  for (const std::int32_t place : places) {
    if (hyphenMark(words[place]) == HyphenMark::Automatic && !changed.empty() &&
        changed.size() < Hyphenator::MaxLetters) {
      points |= breakAfter(int(changed.size()));
    }
    changed += char(words[place]);
  }
  const std::string word = originalSpelling(changed, points);
  if (word.empty()) return false;

  std::vector<StoryWord> letters;
  const int growth = int(word.size()) - int(changed.size());
  const int start = sameStart(changed, word);
  const int end = std::min(sameEnd(changed, word), int(std::min(changed.size(), word.size())) - start);
  for (int i = start; i < int(word.size()) - end; ++i) letters.push_back(std::uint8_t(word[std::size_t(i)]));
  for (int i = int(changed.size()) - end; i-- > start;) words.erase(places[std::size_t(i)], 1);
  const std::int32_t at = places[std::size_t(std::min(start, int(places.size()) - 1))] + (start == int(places.size()));
  if (!words.insert(at, letters)) return false;

  // The line begins with the same letters of the end, or with the changed ones.
  std::vector<std::int32_t> now(places.begin(), places.begin() + start);
  for (int i = 0; i < int(letters.size()); ++i) now.push_back(at + i);
  for (int i = int(changed.size()) - end; i < int(changed.size()); ++i) now.push_back(places[std::size_t(i)] + growth);
  for (const std::int32_t place : now) words.set(place, StoryWord(words[place] & ~WordMarks::Respelled));
  for (int before = 1; before < int(changed.size()); ++before) {
    if (!(points & breakAfter(before))) continue;
    const auto spelling = spellingAtBreak(word, changed, before);
    if (!spelling) continue;
    if (before < start) words.set(now[std::size_t(before)], StoryWord(std::uint8_t(word[std::size_t(before)])));
    const std::int32_t next = now[std::size_t(spelling->first)];
    words.set(next, withHyphenMark(StoryWord(words[next] | WordMarks::LineStart | WordMarks::Respelled),
                                   HyphenMark::Automatic));
    break;
  }
  return true;
}

bool restoreSpellings(StoryWords& words) {
  bool restored = false, holdsOthers = false;
  std::vector<std::int32_t> places;
  for (std::int32_t i = 0; i < words.size(); i += itemLength(words[i])) {
    if (isLetterWord(words[i]) && words[i] & WordMarks::Respelled) {
      places.push_back(i);
      // At the start of a line the mark only tells that other letters are shown there.
      holdsOthers |= hyphenMark(words[i]) != HyphenMark::Automatic;
    }
    const bool ends = isSpaceWord(words[i]) || endsLine(breakAt(words, i)) || isCode(words[i], StoryCode::StoryEnd);
    if (!ends) continue;
    const int size = words.size();
    if (holdsOthers && restoreSpelling(words, places)) {
      restored = true;
      i += words.size() - size;
    }
    places.clear();
    holdsOthers = false;
  }
  return restored;
}

}  // namespace fv
