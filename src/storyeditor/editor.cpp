#include "storyeditor/editor.h"

#include <algorithm>

#include "storyeditor/attributes.h"
#include "storyeditor/painting.h"
#include "storyeditor/transfer_text.h"

namespace fv::storyeditor {

// Index marks are no letters on the page.
static Place placeBehind(const StoryText& story, int letters) {
  Place place = story.start();
  for (; letters > 0 && place < story.end(); place = story.behind(place))
    letters -= story.letterAt(place) != sign::IndexMark;
  return place;
}

Editor::Editor(StoryEditorHost& toAsk, const StoryToEdit& toEdit)
    : host(toAsk),
      looks(std::make_shared<Looks>(toAsk)),
      story(looks),
      view(toEdit.view),
      caption(toEdit.caption),
      title(toEdit.title) {
  if (toEdit.recovered) {
    SavedStory saved = readState(toEdit.text, looks);
    story = std::move(saved.story);
    caret = saved.places.caret;
    anchor = saved.places.anchor;
    top = saved.places.top;
    for (int i = 0; i < story.size(); ++i) {
      if (story[i].origin >= 0) given.push_back(headText(story[i], *looks));
    }
    given.insert(given.end(), saved.gone.begin(), saved.gone.end());
    modified = true;
  } else {
    story = readStory(toEdit.text, looks);
    caret = anchor = placeBehind(story, toEdit.caret);
    for (int i = 0; i < story.size(); ++i) given.push_back(headText(story[i], *looks));
  }
  lines.markText = [this](const Look& look, char mark) { return textOfMark(*this, look, mark); };
}

void storyChanged(Editor& editor, const TextChange& change) {
  const ChangedArea area = editor.lines.update(editor.story, change);
  if (editor.pass) {
    Pass& pass = *editor.pass;
    for (Place* place : {&pass.start, &pass.next, &pass.end, &pass.chunk, &pass.caretBefore, &pass.anchorBefore}) {
      *place = change.moved(*place);
    }
  }
  editor.modified = true;
  invalidateStory(editor, area);
}

void layOutAnew(Editor& editor) {
  const int before = editor.lines.lines().empty() ? 0 : editor.lines.lineAt(editor.top);
  const Place first = editor.lines.lines().empty() ? Place() : editor.lines.lines()[std::size_t(before)].place();
  editor.lines.setLook(editor.view, textWidth(editor));
  editor.lines.layOut(editor.story);
  editor.top = editor.top == 0 ? 0 : editor.lines.lines()[std::size_t(editor.lines.lineOf(first))].top;
  showStory(editor);
}

void fitWidth(Editor& editor) {
  const bool isSame = !editor.lines.lines().empty() && editor.lines.width() == textWidth(editor);
  isSame ? showStory(editor) : layOutAnew(editor);
}

void select(Editor& editor, Place anchor, Place caret) {
  const bool hadSelection = editor.hasSelection();
  const Range before = editor.selection();
  editor.anchor = editor.story.clamped(anchor);
  editor.caret = editor.story.clamped(caret);
  editor.nextLook.reset();
  editor.wantedX = -1;
  // A wrong word gets its wave when the caret has left it.
  if (hadSelection || editor.hasSelection() || editor.view.spelling) invalidateSelection(editor, before);
  showCaret(editor);
  tellLook(editor);
}

void moveCaretTo(Editor& editor, Place place) { select(editor, place, place); }

void selectAll(Editor& editor) {
  const int top = editor.top;
  select(editor, editor.story.start(), editor.story.end());
  scrollTo(editor, top);
}

void takeSnapshot(Editor& editor) {
  editor.undo = Snapshot{editor.story, editor.caret, editor.anchor};
  editor.typing = TypingKind::None;
  editor.toolChanged = false;
}

// Whole blocks that both stories share stay as they are.
static TextChange changeBetween(const StoryText& before, const StoryText& now) {
  const int least = std::min(before.size(), now.size());
  int first = 0, last = 0;
  while (first < least - 1 && before.shares(first, now, first)) ++first;
  while (last < least - first && before.shares(before.size() - 1 - last, now, now.size() - 1 - last)) ++last;
  return {{first, 0}, {before.size() - last, 0}, {now.size() - last, 0}};
}

void takeBack(Editor& editor) {
  if (!editor.undo) return;
  // What is taken back becomes the step in its turn: a second Undo returns it, so no text is ever lost by one.
  const Snapshot before = *std::exchange(editor.undo, Snapshot{editor.story, editor.caret, editor.anchor});
  const TextChange change = changeBetween(editor.story, before.story);
  editor.typing = TypingKind::None;
  editor.toolChanged = false;
  editor.story = before.story;
  editor.caret = before.caret;
  editor.anchor = before.anchor;
  editor.nextLook.reset();
  editor.wantedX = -1;
  storyChanged(editor, change);
  editor.canvas.invalidate();
  showCaret(editor);
  tellLook(editor);
}

}  // namespace fv::storyeditor
