#include "storyeditor/typing.h"

#include <algorithm>
#include <utility>

#include "shared/string_ids.h"
#include "storyeditor/attributes.h"
#include "storyeditor/correcting.h"
#include "storyeditor/message_boxes.h"
#include "storyeditor/painting.h"

namespace fv::storyeditor {

// One step of Undo for a run of typing: it goes on only where it stopped, and never over selected text, which would be
// lost with it.
static void beginTyping(Editor& editor, TypingKind kind) {
  if (editor.typing != kind || editor.typedTo != editor.caret || editor.hasSelection() || !editor.undo)
    takeSnapshot(editor);
  editor.typing = kind;
}

// The caret after a change that keeps the typing run and the look chosen for the next letter.
static void putCaret(Editor& editor, Place place) {
  editor.caret = editor.anchor = place;
  editor.wantedX = -1;
  showCaret(editor);
}

void tellLettersLost(Editor& editor) {
  if (std::exchange(editor.toldLettersLost, true)) return;
  showMessage(StringId::LettersOfTexts, BoxOk | BoxInformation, editor.canvas.window());
}

void deleteSelection(Editor& editor) {
  const Range range = editor.selection();
  if (range.empty()) return;
  editor.story.remove(range);
  editor.caret = editor.anchor = range.start;
  storyChanged(editor, {range.start, range.end, range.start});
}

void makeRoomFor(Editor& editor, char lastLetter) {
  const auto isBlank = [](char letter) { return letter == ' ' || letter == '\t'; };
  const auto isMissing = [&](char letter) {
    return !endsLine(lastLetter) && (endsLine(letter) || (isBlank(letter) && !isBlank(lastLetter)));
  };
  const auto [start, end] = editor.selection();
  if (editor.unit != SelectionUnit::Letters && start == editor.pressed.start && end == editor.pressed.end) {
    Place last = end;
    while (last > start && isMissing(editor.story.letterAt(editor.story.before(last))))
      last = editor.story.before(last);
    if (last > start || editor.unit != SelectionUnit::Words) editor.anchor = start, editor.caret = last;
  }
  deleteSelection(editor);
}

static void insertAtCaret(Editor& editor, std::string_view letters, LookNumber look) {
  const Place at = editor.caret, end = editor.story.insert(at, letters, look);
  storyChanged(editor, {at, at, end});
  putCaret(editor, end);
}

// What a quote stands behind: marks of the index are not seen, and a field reads as its text does.
static std::uint8_t letterBefore(const Editor& editor, const Block& block, int at) {
  do --at;
  while (at >= 0 && block.letters[std::size_t(at)] == sign::IndexMark);
  if (at < 0) return 0;
  const std::string field = editor.lines.shownMark(editor.story, block, at);
  return std::uint8_t(field.empty() ? block.letters[std::size_t(at)] : field.back());
}

std::string withTypedQuotes(const Editor& editor, const Block& block, int at, std::string_view text) {
  std::string typed;
  for (const char letter : text) {
    const std::uint8_t before = typed.empty() ? letterBefore(editor, block, at) : std::uint8_t(typed.back());
    const bool isQuote = letter == '"' || letter == '\'';
    typed += isQuote ? editor.host.typedQuote(std::uint8_t(letter), before) : std::string{letter};
  }
  return typed;
}

void typeLetter(Editor& editor, char letter, bool straightQuote) {
  beginTyping(editor, TypingKind::Inserting);
  const LookNumber look = typingLook(editor);
  const HeadNumber head = editor.story[editor.selection().start.block].head;
  makeRoomFor(editor, letter);
  const Place caret = editor.caret;
  const std::string_view key(&letter, 1);
  const std::string typed =
      straightQuote ? std::string(key) : withTypedQuotes(editor, editor.story[caret.block], caret.at, key);
  const char next = editor.story.letterAt(caret);
  if (editor.overtypes && !endsLine(letter) && !endsLine(next) && !isMark(next)) {
    const Range replaced{caret, {caret.block, caret.at + 1}};
    editor.story.remove(replaced);
    storyChanged(editor, {replaced.start, replaced.end, replaced.start});
  }
  // What is left of a selection over several blocks may have another style.
  insertAtCaret(editor, typed, editor.looks->moved(look, head, editor.story[caret.block].head));
  editor.nextLook.reset();
  if (letter == ' ' || letter == '\t') correctLastWord(editor);
  editor.typedTo = editor.caret;
  tellLook(editor);
}

void typeEnter(Editor& editor, bool lineBreak) {
  if (lineBreak) return typeLetter(editor, sign::LineBreak);
  takeSnapshot(editor);
  deleteSelection(editor);
  const Place at = editor.caret;
  // Before the first letter of a later block, the empty paragraph belongs to the block before it.
  if (at.at == 0 && at.block > 0) {
    const Place end{at.block - 1, int(editor.story[at.block - 1].letters.size()) - 1};
    const Place behind =
        editor.story.insert(end, std::string_view(&sign::ParagraphEnd, 1), editor.story[end.block].lookAt(end.at));
    storyChanged(editor, {end, end, behind});
    return putCaret(editor, at);
  }
  const bool isLast = editor.story.letterAt(at) == sign::ParagraphEnd;  // the look goes on in the new paragraph
  const Place end = isLast ? Place{at.block, at.at + 1} : at;
  const Place behind = editor.story.insert(end, std::string_view(&sign::ParagraphEnd, 1), typingLook(editor));
  const Place next = editor.story.cut(isLast ? end : behind);
  storyChanged(editor, {at, at, next});
  putCaret(editor, next);
  tellLook(editor);
}

static TextChange removeLetter(Editor& editor, Place at) {
  const TextChange change{at, editor.story.behind(at), at};
  editor.story.remove({at, change.oldEnd});
  storyChanged(editor, change);
  return change;
}

// The selection, or else the letter there. Without either nothing happens, and Undo keeps its step.
static void typeRemoval(Editor& editor, std::optional<Place> letter) {
  if (!editor.hasSelection() && !letter) return;
  beginTyping(editor, TypingKind::Deleting);
  if (editor.hasSelection()) {
    deleteSelection(editor);
  } else {
    editor.caret = removeLetter(editor, *letter).moved(editor.caret);
  }
  putCaret(editor, editor.caret);
  editor.typedTo = editor.caret;
  tellLook(editor);
}

// Marks stay: they go only with a selection.
void typeBackspace(Editor& editor) {
  const StoryText& story = editor.story;
  Place at = editor.caret;
  while (at > story.start() && isMark(story.letterAt(story.before(at)))) at = story.before(at);
  const bool isLetter = !editor.hasSelection() && at > story.start() && !endsLine(story.letterAt(story.before(at)));
  if (isLetter) editor.nextLook.reset();
  const int style = lookOfSelection(editor).style;
  typeRemoval(editor, at == story.start() ? std::nullopt : std::optional(story.before(at)));
  // What is typed in place of the letter has its style, also when it was the only one.
  if (const int now = lookOfSelection(editor).style; isLetter && now != style)
    applyLook(editor, {.sets = style & ~now, .clears = now & ~style});
}

void typeDelete(Editor& editor) {
  const StoryText& story = editor.story;
  Place at = editor.caret;
  while (at < story.end() && isMark(story.letterAt(at))) at = story.behind(at);
  typeRemoval(editor, at >= story.end() ? std::nullopt : std::optional(at));
}

void deleteLine(Editor& editor) {
  takeSnapshot(editor);
  const StoryText& story = editor.story;
  const Line line = editor.lines.lines()[std::size_t(editor.lines.lineOf(editor.caret))];
  Range range{line.place(), {line.block, line.start + line.length}};
  if (range.end > story.end()) {  // the story keeps its last paragraph end
    range = {story.before(range.start), story.end()};
  } else if (range.end.at == int(story[line.block].letters.size())) {
    range.end = {line.block + 1, 0};
  }
  editor.story.remove(range);
  storyChanged(editor, {range.start, range.end, range.start});
  putCaret(editor, editor.story.clamped(range.start));
  tellLook(editor);
}

void insertMark(Editor& editor, char mark, const Look& look) {
  Look whole = look;
  whole.codes = (*editor.looks)[typingLook(editor)].codes;
  insertAtCaret(editor, std::string_view(&mark, 1), editor.looks->number(whole));
}

LookNumber lookForReplacement(const Editor& editor, Place first) {
  const LookNumber number = editor.story[first.block].lookAt(first.at);
  Look look = (*editor.looks)[number];
  if (look.indexEntry.empty() && look.field.empty() && look.hyphen == 0) return number;
  look.indexEntry.clear();
  look.field.clear();
  look.hyphen = 0;
  return editor.looks->number(look);
}

Place replaceText(Editor& editor, const Range& range, std::string_view text) {
  const LookNumber look = lookForReplacement(editor, range.start);
  // Index marks in the range stay, behind the new text.
  std::vector<std::pair<char, LookNumber>> marks;
  const std::string old = editor.story.letters(range);
  for (std::size_t i = 0; i < old.size() && range.start.block == range.end.block; ++i) {
    if (old[i] != sign::IndexMark) continue;
    marks.emplace_back(old[i], editor.story[range.start.block].lookAt(range.start.at + int(i)));
  }
  editor.story.remove(range);
  const std::string typed = withTypedQuotes(editor, editor.story[range.start.block], range.start.at, text);
  const Place end = editor.story.insert(range.start, typed, look);
  Place behind = end;
  for (const auto& [mark, number] : marks) behind = editor.story.insert(behind, std::string_view(&mark, 1), number);
  storyChanged(editor, {range.start, range.end, behind});
  return end;
}

}  // namespace fv::storyeditor
