#include "textedit/cursor_after_reflow.h"

#include "model/object_queries.h"
#include "model/text_objects.h"
#include "shared/ids.h"
#include "shared/message_boxes.h"
#include "text/text_parts.h"
#include "textedit/caret_editing.h"
#include "textedit/object_editing.h"
#include "textedit/selection_state.h"
#include "textedit/story_steps.h"
#include "textedit/text_highlight.h"

namespace fv {

namespace {
struct RememberedCursor {
  TextEditing editing = TextEditing::None;
  TrackedPosition start{};
  TrackedPosition end{};
  TextEdit edit;
};
RememberedCursor& remembered() { return session().part<RememberedCursor>(); }
}  // namespace

static void forget() {
  if (remembered().editing == TextEditing::None) return;
  forgetPosition(remembered().start);
  forgetPosition(remembered().end);
  remembered() = {};
}

static void remember() {
  PageObject* text = editedText();
  if (!text || remembered().editing != TextEditing::None) return;
  const TextState& state = currentTextState();
  const bool selection = hasTextSelection();
  remembered() = {state.editing, TrackPosition(text, state.selectionStart),
                  TrackPosition(text, selection ? state.selectionEnd : state.selectionStart), textEdit()};
  HideEditMarks();
}

// The text that holds the caret has no frame any more: its story's last frame is shown in its place.
static void tellLeftOver(const PageObject& text) {
  PageObject* box = PageBoxItem(text.as<TextData>()->framePageId);
  currentTextState().editing = TextEditing::None;
  if (box) EditTextObject(box);
  ShowMessageId(StringId::ThereNoRoomDisplay, BoxOk | BoxWarning);
}

static void restore() {
  const RememberedCursor cursor = remembered();
  if (cursor.editing == TextEditing::None) return;
  const TextPlace start = PositionOf(cursor.start), end = PositionOf(cursor.end);
  forget();
  if (!start.text) return;
  if (TestFrameFlag(start.text, FrameFlags::Overflow)) return tellLeftOver(*start.text);

  const SelectionBracket bracket;
  TextState& state = currentTextState();
  PageObject* text = turnToText(start.text);
  if (!text) return;
  if (state.object != text || selectedRecord() != text) {
    state.editing = TextEditing::None;
    BeginObjectEdit(text);
  }
  state.editing = cursor.editing;
  state.selectionStart = start.word;
  // What a column end has cut off is no longer selected.
  state.selectionEnd = end.text == start.text ? end.word : text->as<TextData>()->words.size() - 1;
  textEdit() = cursor.edit;
  if (cursor.editing == TextEditing::Selection) {
    selectText(state.selectionStart, state.selectionEnd);
  } else {
    setTextCaret({start.word, cursor.edit.atLineEnd});
  }
}

void KeepCursorVisible(KeepCursor mode) {
  switch (mode) {
    case KeepCursor::Remember:
    case KeepCursor::RememberMarked:
      return remember();
    case KeepCursor::Restore:
      return restore();
    case KeepCursor::Forget:
      return forget();
  }
}

}  // namespace fv
