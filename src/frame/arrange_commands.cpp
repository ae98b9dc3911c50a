#include "docfile/undo_steps.h"
#include "frame/command_families.h"
#include "frame/command_table.h"
#include "model/groups.h"
#include "model/publication.h"
#include "textedit/caret_editing.h"
#include "textedit/deleting.h"
#include "textedit/drag_modes.h"
#include "textedit/object_copies.h"
#include "textedit/object_editing.h"
#include "textedit/stacking.h"
#include "textedit/text_deletion.h"

namespace fv {

// Within a text only what is marked goes; the text itself stays.
static void clear() {
  if (editedText()) {
    DeleteTextSelection();
  } else {
    DeleteSelection();
  }
}

static void flipGroup() {
  PageObject* group = selectedRecord();
  if (!group || !group->isGroup()) return;
  const bool wasGrouped = GetGroupMembers(group);
  UndoControl(UndoOperation::Record, StringId::UndoModification);
  UndoControl(UndoOperation::SavePage);
  if (!GroupObjects(group, !wasGrouped)) {
    UndoControl(UndoOperation::DropStep);
    return;
  }
  RecalcGroupBounds(group);
  MarkModified();
  showSelectionMarks();
}

void addArrangeCommands() {
  using enum CommandId;
  addCommands({
      {MoveDrag, [] { startMove(); }},
      {SizeDrag, [] { startSize(); }},
      {Duplicate, [] { startCopyDrag(); }},
      {Clear, clear},
      {BringToFront, [] { restackSelection(StackEnd::Front); }},
      {SendToBack, [] { restackSelection(StackEnd::Back); }},
      {ForwardOne, [] { restackSelection(StackStep::Forward); }},
      {BackOne, [] { restackSelection(StackStep::Backward); }},
      {CommandId::GroupObjects, flipGroup},
  });
}

}  // namespace fv
