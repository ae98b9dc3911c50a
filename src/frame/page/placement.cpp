#include "frame/page/placement.h"

#include <utility>
#include <vector>

#include "docfile/undo/undo_steps.h"
#include "frame/page/tools.h"
#include "model/doors.h"
#include "model/edit_state.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"
#include "shared/string_ids.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_creation.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/rewrap.h"

namespace fv {

void SetTemporaryTool(Tool tool) {
  ToolState& state = toolState();
  if (!state.temporaryToolReturn) state.temporaryToolReturn = state.currentTool;
  state.currentTool = tool;
  showCurrentTool();
}

std::optional<Tool> TakePendingTool(PendingTool then) {
  const std::optional<Tool> tool = std::exchange(toolState().temporaryToolReturn, std::nullopt);
  if (tool && then == PendingTool::Return) {
    toolState().currentTool = *tool;
    showCurrentTool();
  }
  return tool;
}

void placeWaitingObject(OwnedObject object, std::function<bool(PageObject&)> placed) {
  if (!object) return;
  CancelDrag(CancelReason::OtherWindow);
  startPlacing(std::move(object), std::move(placed));
}

bool ApplyTextWrap(WrapCommand choice, bool irregular, const Standoffs* standoffs) {
  std::optional<EditStep> step = EditStep::ofSelection(StringId::UndoModification);
  if (!step) return false;
  step->touch(*selectedRecord());
  // Objects that are only selected together have an outline each: their group ends with the selection.
  std::vector<ObjectId> changed;
  for (PageObject* each : selectedObjects()) {
    if (ChangeObjectWrap(each, choice, irregular, standoffs).done) changed.push_back(each->id);
  }
  if (changed.empty()) return false;
  for (const ObjectId id : changed) {
    PlaceStoryAgain(FindPageObject(id));
    if (PageObject* object = FindPageObject(id)) keepCaptions(*object);
  }
  SetSelectionWrapState(changed.size() == 1 ? selectedRecord() : FindPageObject(changed.front()));
  return true;
}

}  // namespace fv
