#include "text/respelled_breaks.h"

#include <algorithm>

#include "text/line_records.h"
#include "text/story_cursor.h"
#include "text/story_writing.h"

namespace fv {

namespace {

enum class Respelling { None = 0, Replaced = 1, OneInserted = 2, Other = 3 };  // stored in the letters

// Puts other letters in the places of a word, as few as the change needs. Gives the places of the new word.
std::vector<std::int32_t> rewriteWord(TextState& state, std::vector<std::int32_t> places, std::string_view before,
                                      std::string_view after) {
  const std::size_t shorter = std::min(before.size(), after.size());
  std::size_t start = 0, end = 0;
  while (start < shorter && before[start] == after[start]) ++start;
  while (end < shorter - start && before[before.size() - 1 - end] == after[after.size() - 1 - end]) ++end;

  StoryWords& words = state.text->words;
  const std::size_t replaced = shorter - end;
  for (std::size_t i = start; i < replaced; ++i) {
    words.set(places[i], StoryWord((words[places[i]] & 0xFF00) | std::uint8_t(after[i])));
  }
  const std::int32_t place = replaced > 0 ? places[replaced - 1] + 1 : places[0];
  if (after.size() > before.size()) {
    const std::vector<StoryWord> letters(after.begin() + replaced, after.end() - end);
    std::vector<StoryWord> inserted;
    for (const StoryWord letter : letters) inserted.push_back(letter & 0xFF);
    state.cursor.position = place;
    if (!PutStoryWords(state, inserted)) return {};
    for (std::size_t i = replaced; i < places.size(); ++i) places[i] += std::int32_t(inserted.size());
    for (std::size_t i = 0; i < inserted.size(); ++i) {
      places.insert(places.begin() + replaced + i, place + std::int32_t(i));
    }
  } else {
    for (std::size_t i = before.size() - end; i-- > replaced;) {
      RemoveStoryWords(state, places[i], 1);
      places.erase(places.begin() + i);
      for (std::size_t k = i; k < places.size(); ++k) --places[k];
    }
  }
  return places;
}

void markLetters(StoryWords& words, const std::vector<std::int32_t>& places, Respelling respelling) {
  for (const std::int32_t place : places) {
    words.set(place, StoryWord((words[place] & ~WordMarks::Respelled) | int(respelling) << 8));
  }
}

}  // namespace

std::optional<std::int32_t> ApplyRespelledBreak(TextState& state, const BreakWord& word, const WordBreak& found) {
  const auto [first, end] = word.lettersOnly();
  std::vector<std::int32_t> places;
  std::string before;
  for (int i = first; i < end; ++i) {
    places.push_back(word.letters[i].position);
    before += char(word.letters[i].word);
  }
  const std::string& after = found.respelled->word;
  places = rewriteWord(state, std::move(places), before, after);
  if (places.empty()) return std::nullopt;
  markLetters(state.text->words, places,
              after.size() == before.size()       ? Respelling::Replaced
              : after.size() == before.size() + 1 ? Respelling::OneInserted
                                                  : Respelling::Other);
  return places[found.letter];
}

bool restoreSpelling(TextState& state, std::int32_t from, Restored part) {
  StoryWords& words = state.text->words;
  std::vector<std::int32_t> places;
  std::string changed;
  BreakPoints points = 0;
  for (std::int32_t i = from; i < words.size() && !isSpaceWord(words[i]); i += itemLength(words[i])) {
    if (part == Restored::Rest && breakAt(words, i) == BreakKind::Cut) return false;  // its end is in the next text
    if (isCode(words[i], StoryCode::StoryEnd) || endsLine(breakAt(words, i))) break;
    if (!isLetterWord(words[i]) || !(words[i] & WordMarks::Respelled)) continue;
    if (hyphenMark(words[i]) == HyphenMark::Automatic && !changed.empty() && changed.size() < Hyphenator::MaxLetters) {
      points |= breakAfter(int(changed.size()));
    }
    places.push_back(i);
    changed += char(words[i]);
  }
  if (places.empty()) return false;
  const std::string original = originalSpelling(changed, points);
  if (part == Restored::Rest && original.empty()) return false;
  // The lines before may have changed the rest too: its marks tell so when the whole word is restored.
  const auto marks =
      part == Restored::Rest ? Respelling((words[places.front()] & WordMarks::Respelled) >> 8) : Respelling::None;
  markLetters(words, places, marks);
  const int letters = places.back() + 1 - places.front();
  moveLines(*state.object, places.front(), letters, letters, words.version());  // lines that began there are gone
  if (!original.empty()) markLetters(words, rewriteWord(state, std::move(places), changed, original), marks);
  return true;
}

}  // namespace fv
