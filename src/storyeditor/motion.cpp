#include "storyeditor/motion.h"

#include <algorithm>

#include "storyeditor/painting.h"

namespace fv::storyeditor {

namespace {

bool isBlank(char letter) { return letter == ' ' || letter == '\t' || endsLine(letter); }

Place nextWord(const StoryText& story, Place place) {
  const Place end = story.end();
  while (place < end && !isBlank(story.letterAt(place))) place = story.behind(place);
  while (place < end && isBlank(story.letterAt(place))) place = story.behind(place);
  return place;
}

Place previousWord(const StoryText& story, Place place) {
  while (place > story.start() && isBlank(story.letterAt(story.before(place)))) place = story.before(place);
  while (place > story.start() && !isBlank(story.letterAt(story.before(place)))) place = story.before(place);
  return place;
}

// Lines up or down at the same place across.
Place byLines(Editor& editor, int lines) {
  const int from = editor.lines.lineOf(editor.caret);
  const int to = std::clamp(from + lines, 0, int(editor.lines.lines().size()) - 1);
  if (to == from) return editor.caret;
  if (editor.wantedX < 0) editor.wantedX = editor.lines.xOf(editor.story, editor.caret);
  return editor.lines.placeAt(editor.story, to, editor.wantedX);
}

// As many as the window shows but for one, which stays in view.
int linesOfPage(const Editor& editor, int direction) {
  const int from = editor.lines.lineOf(editor.caret);
  const Line& line = editor.lines.lines()[std::size_t(from)];
  const int to = editor.lines.lineAt(line.top + direction * (editor.canvas.size().height - line.height));
  return direction * std::max(1, direction * (to - from));
}

}  // namespace

bool moveCaretBy(Editor& editor, EditorCommand command, bool extend) {
  const StoryText& story = editor.story;
  const Place caret = editor.caret;
  const Line line = editor.lines.lines()[std::size_t(editor.lines.lineOf(caret))];
  const bool leaves = editor.hasSelection() && !extend;  // for its end on that side
  Place to = caret;
  bool keepsX = false;
  switch (command) {
    case EditorCommand::Up:
    case EditorCommand::Down:
      to = byLines(editor, command == EditorCommand::Up ? -1 : 1);
      keepsX = true;
      break;
    case EditorCommand::PageUp:
    case EditorCommand::PageDown:
      to = byLines(editor, linesOfPage(editor, command == EditorCommand::PageUp ? -1 : 1));
      keepsX = true;
      break;
    case EditorCommand::Left:
      to = leaves ? editor.selection().start : story.before(caret);
      break;
    case EditorCommand::Right:
      to = leaves ? editor.selection().end : story.behind(caret);
      break;
    case EditorCommand::LineStart:
      to = line.place();
      break;
    case EditorCommand::LineEnd:
      to = {line.block, line.start + line.length - 1};
      break;
    case EditorCommand::StoryStart:
      to = story.start();
      break;
    case EditorCommand::StoryEnd:
      to = story.end();
      break;
    case EditorCommand::NextWord:
      to = nextWord(story, caret);
      break;
    case EditorCommand::PreviousWord:
      to = previousWord(story, caret);
      break;
    default:
      return false;
  }
  const double x = editor.wantedX;
  const int top = editor.top;
  select(editor, extend ? editor.anchor : to, to);
  if (keepsX) editor.wantedX = x;
  if (command == EditorCommand::PageUp || command == EditorCommand::PageDown) {  // the text moves, the caret stays
    scrollTo(editor, top + editor.lines.lines()[std::size_t(editor.lines.lineOf(to))].top - line.top);
    showCaret(editor);
  }
  return true;
}

Range wordAtCaret(const Editor& editor, bool withBlanks) {
  const StoryText& story = editor.story;
  const std::string& letters = story[editor.caret.block].letters;
  const int size = int(letters.size());
  const auto blankAt = [&](int at) { return isBlank(letters[std::size_t(at)]); };
  int start = editor.caret.at;
  if (start > 0 && blankAt(start)) --start;  // at the end of a word
  while (start < size - 1 && blankAt(start)) ++start;
  if (blankAt(start)) return {editor.caret, editor.caret};
  while (start > 0 && !blankAt(start - 1)) --start;
  int end = start;
  while (!blankAt(end)) ++end;
  while (withBlanks && (letters[std::size_t(end)] == ' ' || letters[std::size_t(end)] == '\t')) ++end;
  return {{editor.caret.block, start}, {editor.caret.block, end}};
}

}  // namespace fv::storyeditor
