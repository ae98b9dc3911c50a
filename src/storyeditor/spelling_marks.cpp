#include "storyeditor/spelling_marks.h"

#include <algorithm>

#include "shared/word_letters.h"

namespace fv::storyeditor {

constexpr std::size_t LongestWord = 300;  // a longer one counts as right

Range wordAround(const StoryText& story, Place place) {
  const std::string& letters = story[place.block].letters;
  int start = place.at, end = place.at;
  while (start > 0 && !isSeparator(letters[std::size_t(start) - 1])) --start;
  while (end < int(letters.size()) && !isSeparator(letters[std::size_t(end)])) ++end;
  return {{place.block, start}, {place.block, end}};
}

std::string wordText(const StoryText& story, const Range& word) {
  std::string text = story.letters(word);
  std::erase(text, sign::IndexMark);
  return text;
}

// The part of the word that the speller looks at, when that is wrong.
static std::optional<Range> wrongPart(Editor& editor, const Range& word) {
  const std::string text = wordText(editor.story, word);
  if (text.empty() || text.size() > LongestWord) return std::nullopt;
  const std::string checked = editor.host.checkedForm(text);
  if (checked.empty() || editor.host.isCorrect(text)) return std::nullopt;
  const std::string letters = editor.story.letters(word);
  const std::size_t at = letters.find(checked);
  if (at == std::string::npos) return word;
  const int start = word.start.at + int(at);
  return Range{{word.start.block, start}, {word.start.block, start + int(checked.size())}};
}

static bool isBeingTyped(const Editor& editor, const Range& word) {
  return editor.typing != TypingKind::None && editor.caret >= word.start && editor.caret <= word.end;
}

std::vector<Range> misspeltWords(Editor& editor, const Line& line) {
  std::vector<Range> wrong;
  const std::string& letters = editor.story[line.block].letters;
  const int end = line.start + line.length;
  for (int at = line.start; at < end;) {
    if (isSeparator(letters[std::size_t(at)])) {
      ++at;
      continue;
    }
    const Range word = wordAround(editor.story, {line.block, at});
    at = word.end.at;
    if (isBeingTyped(editor, word)) continue;
    const auto part = wrongPart(editor, word);
    if (!part || part->end.at <= line.start || part->start.at >= end) continue;
    wrong.push_back({std::max(part->start, line.place()), part->end});
  }
  return wrong;
}

std::optional<Range> misspeltWordAt(Editor& editor, Place place) {
  if (!editor.view.spelling) return std::nullopt;
  const Range word = wordAround(editor.story, place);
  return word.empty() ? std::nullopt : wrongPart(editor, word);
}

}  // namespace fv::storyeditor
