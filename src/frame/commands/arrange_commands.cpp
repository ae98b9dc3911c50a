#include <numeric>

#include "drawing/view/drag.h"
#include "drawing/view/view_mapping.h"
#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "model/objects/geometry.h"
#include "model/tool_state.h"
#include "shared/command_ids.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/text_deletion.h"
#include "textedit/drags/drag_handles.h"
#include "textedit/drags/drag_modes.h"
#include "textedit/objects/deleting.h"
#include "textedit/objects/object_copies.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/stacking.h"

namespace fv {

// Within a text only what is marked goes; the text itself stays.
static void clear() {
  if (editedText()) {
    const MovesUp others;
    DeleteTextSelection();
  } else {
    DeleteSelection();
  }
}

static void sizeByPointer() {
  if (const PageObject* object = selectedRecord()) startSize(PickHandleAtPointer(object));
}

// The copy hangs on the pointer by its middle until a click or a key. Until the pointer moves it is seen beside the
// original, farther away than that could attract it.
static void duplicate() {
  const PageObject* object = selectedRecord();
  if (!object) return;
  const Rect& bounds = object->bounds;
  toolState().pressPoint = {std::midpoint(bounds.left, bounds.right), std::midpoint(bounds.top, bounds.bottom)};
  static constexpr int Pixels = 30;
  const int aside = ScreenToDocLength(Pixels);
  if (startCopyDrag()) stepDrag(offsetPoint(toolState().pressPoint, aside, aside));
}

void addArrangeCommands() {
  using enum CommandId;
  const CommandRules ofSelection{.needs = &SelectionFacts::any};
  addCommands({
      {MoveDrag, [] { startMove(); }},
      {SizeDrag, sizeByPointer},
      {Duplicate, duplicate, ofSelection},
      {Clear, clear, {.needs = &MenuFacts::hasSelection, .changesObject = true}},
      {BringToFront, [] { restackSelection(StackEnd::Front); }, ofSelection},
      {SendToBack, [] { restackSelection(StackEnd::Back); }, ofSelection},
      {ForwardOne, [] { restackSelection(StackStep::Forward); }, ofSelection},
      {BackOne, [] { restackSelection(StackStep::Backward); }, ofSelection},
      {CommandId::GroupObjects,
       [] { groupSelection(); },
       {.needs = &SelectionFacts::isGroup, .checked = [] { return selectionFacts().grouped; }, .changesObject = true}},
  });
}

}  // namespace fv
