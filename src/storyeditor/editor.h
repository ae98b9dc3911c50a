// What the editor remembers while it is open. Each subject has its procedures in a file of its own; whoever changes the
// story says so by `storyChanged`.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "storyeditor/line_layout.h"
#include "storyeditor/story_text.h"

namespace fv::storyeditor {

enum class TypingKind { None, Inserting, Deleting };
enum class SelectionUnit { Letters, Words, Lines, Paragraphs };

struct Snapshot {
  StoryText story;
  Place caret;
  Place anchor;
};

// A check or search that goes through the story.
struct Pass {
  Place start;
  Place next;   // where the next chunk begins
  Place end;    // of the range
  Place chunk;  // where the last one began
  Place caretBefore, anchorBefore;
  int topBefore = 0;
  bool closed = false;
  std::string replacement;  // that was put in the place of single matches
};

struct Editor {
  Editor(StoryEditorHost& host, const StoryToEdit& toEdit);

  StoryEditorHost& host;
  Canvas canvas;
  std::shared_ptr<Looks> looks;
  StoryText story;
  std::vector<std::string> given;  // heads of the program's blocks, by their origin
  LineLayout lines;
  StoryView view;
  std::string caption;
  std::string title;

  Place caret;
  Place anchor;         // the other end of the selection; the caret's place when there is none
  double wantedX = -1;  // that Up and Down keep; less than 0: the caret's own
  int top = 0;          // pixels of the story above the window

  bool modified = false;
  bool overtypes = false;
  bool toldLettersLost = false;        // that some letters can't be held
  std::optional<LookChange> nextLook;  // chosen without a selection, for what is typed next at the caret
  TypingKind typing = TypingKind::None;
  Place typedTo;  // where the run stopped
  std::optional<Snapshot> undo;
  ShownLook toldLook;
  bool toldSelection = false;
  std::optional<Pass> pass;
  bool toolChanged = false;  // it has its snapshot for Undo
  int covered = 0;           // pixels at the lower edge, under a dialog

  SelectionUnit unit = SelectionUnit::Letters;
  bool selecting = false;          // the button is down and draws a selection
  bool mayDrag = false;            // it went down on the selection
  std::int64_t endOfPresses = 0;   // until then a press on the selected word is the third one
  std::optional<Place> dropPlace;  // where the dragged selection would go
  Range pressed;                   // the unit that the selection began with
  MouseEvent held;                 // above or below the text, which scrolls on

  Range selection() const { return {std::min(caret, anchor), std::max(caret, anchor)}; }
  bool hasSelection() const { return caret != anchor; }
};

// Lines, scroll bar and picture follow; the caret stays with its letters.
void storyChanged(Editor& editor, const TextChange& change);
void fitWidth(Editor& editor);    // of the window; lines of the same width stay
void layOutAnew(Editor& editor);  // after a change of width, view or the whole story

// Both end a typing run. An empty selection is the caret alone.
void select(Editor& editor, Place anchor, Place caret);
void moveCaretTo(Editor& editor, Place place);
void selectAll(Editor& editor);  // the view stays where it is

void takeSnapshot(Editor& editor);  // before a change that Undo takes back
void takeBack(Editor& editor);

}  // namespace fv::storyeditor
