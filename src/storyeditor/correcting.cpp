#include "storyeditor/correcting.h"

#include <algorithm>

#include "platform/files/dictionary_letters.h"
#include "shared/letter_case.h"
#include "shared/word_letters.h"
#include "storyeditor/painting.h"
#include "storyeditor/typing.h"

namespace fv::storyeditor {

namespace {

// "www.example.com" is written as it is, wherever it stands.
bool isAddress(std::string_view word) {
  return word.find('@') != std::string_view::npos || word.find("://") != std::string_view::npos ||
         word.find("www.") != std::string_view::npos;
}

// Where the wrong text stands in the word as a word of its own.
std::size_t findWhole(std::string_view word, std::string_view wrong) {
  for (std::size_t at = word.find(wrong); at != std::string_view::npos; at = word.find(wrong, at + 1)) {
    const std::size_t end = at + wrong.size();
    if ((at == 0 || !isWordLetter(word[at - 1])) && (end == word.size() || !isWordLetter(word[end]))) return at;
  }
  return std::string_view::npos;
}

}  // namespace

std::string correctedWord(std::string_view word, char before, const AutoCorrections& corrections) {
  const Capitals capitals = capitalsOf(word);
  std::string right(word);
  for (const auto& [wrong, correct] : corrections.words) {
    if (wrong.empty()) continue;
    const bool anyCase = wrong == loweredLetters(wrong) && capitals != Capitals::Mixed;
    const std::size_t at = findWhole(anyCase ? loweredLetters(word) : std::string(word), wrong);
    if (at == std::string::npos) continue;
    const bool hasOwnCapitals = correct != loweredLetters(correct);
    right.replace(at, wrong.size(), hasOwnCapitals ? correct : withCapitalsOf(word, correct));
    break;
  }
  const bool startsSentence = before == 0 || corrections.sentenceEnds.find(before) != std::string::npos;
  const bool hasOwnForm = capitals == Capitals::Mixed || isAddress(word);  // "eBay"
  if (startsSentence && !hasOwnForm) right = withCapital(std::move(right));
  return right == word ? std::string() : right;
}

void correctLastWord(Editor& editor) {
  const AutoCorrections& corrections = editor.host.autoCorrections();
  if (!corrections.on || editor.caret.at < 2) return;
  const std::string& letters = editor.story[editor.caret.block].letters;
  const int end = editor.caret.at - 1;  // before the blank
  int start = end;
  while (start > 0 && std::uint8_t(letters[std::size_t(start) - 1]) > 32) --start;
  if (start == end) return;
  // The sign before the word, past blanks; nothing at the start of a paragraph.
  int at = start;
  while (at > 0 && (letters[std::size_t(at) - 1] == ' ' || letters[std::size_t(at) - 1] == '\t')) --at;
  char before = at == 0 || endsLine(letters[std::size_t(at) - 1]) ? char(0) : letters[std::size_t(at) - 1];
  const std::string_view textBefore = std::string_view(letters).substr(0, std::size_t(at));
  const auto isRight = [&](std::string_view word) { return editor.host.isCorrect(word); };
  if (before == '.' && !endsSentence(textBefore, isRight)) before = ',';
  const std::string word = letters.substr(std::size_t(start), std::size_t(end - start));
  const std::string right = correctedWord(word, before, corrections);
  if (right.empty()) return;
  // Only the letters that differ, so that the others keep their looks.
  const auto [from, fromRight] = std::ranges::mismatch(word, right);
  const auto [stopWord, stopRight] =
      std::ranges::mismatch(std::ranges::subrange(word.rbegin(), std::reverse_iterator(from)),
                            std::ranges::subrange(right.rbegin(), std::reverse_iterator(fromRight)));
  const int same = int(from - word.begin()), sameEnd = int(stopWord - word.rbegin());
  const Place stop = replaceText(editor, {{editor.caret.block, start + same}, {editor.caret.block, end - sameEnd}},
                                 std::string(fromRight, stopRight.base()));
  editor.caret = editor.anchor = {stop.block, stop.at + sameEnd + 1};
  showCaret(editor);
}

}  // namespace fv::storyeditor
