#include "textedit/content_drags.h"

#include <algorithm>

#include "docfile/undo_steps.h"
#include "drawing/interaction_slots.h"
#include "drawing/view_area.h"
#include "model/attributes.h"
#include "model/edit_state.h"
#include "model/object_queries.h"
#include "platform/desktop/pointer.h"
#include "shared/busy_cursor.h"
#include "textedit/object_editing.h"
#include "textedit/selection_attributes.h"
#include "textedit/selection_bracket.h"
#include "textedit/selection_state.h"

namespace fv {

namespace {

enum class Pace { Plain, Steps, Hundreds, Accelerated, Fifth, TenthBack, Double };

struct DragRow {
  AttributeId id;
  Pace pace;
  KeyboardSteps steps;
};

using enum AttributeId;
constexpr DragRow DragRows[] = {
    {LineWidth, Pace::Plain, {2, 5, 10, 20, 20}},
    {ShapeLineWidth, Pace::Plain, {2, 5, 10, 20, 20}},
    {FrameCornerRadius, Pace::Plain, {2, 5, 10, 20, 20}},
    {CornerRadius, Pace::Plain, {2, 5, 50, 50, 50}},
    {TextSize, Pace::Plain, {2, 5, 10, 20, 20}},
    {Leading, Pace::Plain, {2, 5, 10, 10, 10}},
    {LeadingLength, Pace::Plain, {2, 5, 10, 10, 10}},
    {LineKind, Pace::Steps, {2, 5, 1, 50, 50}},
    {ShapeLineKind, Pace::Steps, {2, 5, 1, 50, 50}},
    {TextFont, Pace::Steps, {2, 5, 1, 100, 100}},
    {Alignment, Pace::Steps, {2, 5, 1, 100, 100}},
    {LinePattern, Pace::Hundreds, {2, 5, 100, 50, 50}},
    {ShapeLinePattern, Pace::Hundreds, {2, 5, 100, 50, 50}},
    {FillPattern, Pace::Hundreds, {2, 5, 100, 50, 50}},
    {LineTint, Pace::Accelerated, {2, 20, 1, 10, 10}},
    {ShapeLineTint, Pace::Accelerated, {2, 20, 1, 10, 10}},
    {FillTint, Pace::Accelerated, {2, 20, 1, 10, 10}},
    {CharacterWidth, Pace::Fifth, {2, 5, 5, 25, 25}},
    {CharacterWidthLength, Pace::Fifth, {2, 5, 5, 25, 25}},
    {LetterSpacing, Pace::TenthBack, {2, 5, 5, 20, 20}},
    {Slant, Pace::Double, {2, 5, 10, 50, 50}},
};

struct AttributeDrag {
  AttributeId id{};
  std::int64_t value = 0;
  ValueRange range;
};
AttributeDrag& attributeDrag() { return session().part<AttributeDrag>(); }

const DragRow* rowOf(AttributeId id) {
  const auto row = std::ranges::find(DragRows, id, &DragRow::id);
  return row == std::end(DragRows) ? nullptr : row;
}

int accelerated(int movement) {
  const int way = std::abs(movement), step = way > 100 ? 10 : way > 3 ? 1 : 0;
  return movement < 0 ? -step : step;
}

void leave() {
  ShowCursorAndRelease();
  toolState().interactionRunning = 0;
  toolState().attributeSetMode = false;
  interactionMode().drag = {};
}

void step() {
  AttributeDrag& drag = attributeDrag();
  const int change = attributeChange(drag.id, takePointerMovement().x);
  if (change == 0) return;
  drag.value = std::clamp<std::int64_t>(drag.value + change, drag.range.least, drag.range.greatest);
  if (!ApplySelectionAttribute(drag.id, std::int32_t(drag.value))) return;
  RefreshSelectionState();
  UpdateWindowImmediate();
}

void end() {
  const AttributeId id = attributeDrag().id;
  leave();
  EndSelectionChange(id);
}

void cancel() {
  leave();
  CancelSelectionChange();
}

}  // namespace

int attributeChange(AttributeId id, int movement) {
  const DragRow* row = rowOf(id);
  const auto stepped = [movement](int by) { return movement > 30 ? by : movement < -30 ? -by : 0; };
  switch (row ? row->pace : Pace::Plain) {
    case Pace::Plain:
      return row ? movement : 0;
    case Pace::Steps:
      return stepped(1);
    case Pace::Hundreds:
      return stepped(100);
    case Pace::Accelerated:
      return accelerated(movement);
    case Pace::Fifth:
      return movement / 5;
    case Pace::TenthBack:
      return -(movement / 10);
    case Pace::Double:
      return 2 * movement;
  }
  return 0;
}

bool startAttributeDrag(AttributeId id) {
  const PageObject* object = GetSelectionAttributes(id);
  const AttributeRow* row = object ? GetAttributeRow(id, kindBit(object)) : nullptr;
  const std::optional<AttributeValue> value = selectionAttribute(id);
  if (!row || !row->setter || !rowOf(id) || !value || !std::holds_alternative<std::int32_t>(*value)) return false;
  if (toolState().interactionRunning || TestObjectLockFlag(GetCurrentObject())) return false;
  toolState().currentCommandId = int(id);
  toolState().attributeSetMode = true;
  toolState().interactionRunning = 1;
  attributeDrag() = {id, asNumber(*value), row->dragged};
  DragSlots slots;
  slots.dragStepProc = step;
  slots.dragEndProc = end;
  slots.dragCancelProc = cancel;
  interactionMode().drag = std::move(slots);
  interactionMode().steps = rowOf(id)->steps;
  BeginSelectionChange(id);
  CaptureAndHideCursor();
  takePointerMovement();  // of before
  return true;
}

}  // namespace fv
