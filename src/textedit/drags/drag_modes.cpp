#include "textedit/drags/drag_modes.h"

#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "shared/string_ids.h"
#include "textedit/drags/drag_handles.h"
#include "textedit/drags/marquee.h"
#include "textedit/layout/frame_box_drag.h"
#include "textedit/objects/object_copies.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/picking.h"

namespace fv {

// A frame's text keeps to its columns, so its frame is dragged in place of it.
static std::optional<EditStep> beginStep(StringId name) {
  if (runningDrag() || isHeldInPlace(selectedRecord())) return std::nullopt;
  if (const PageObject* text = selectedRecord(); IsPageTextFrame(text)) {
    PageObject* box = PageBoxItem(text->as<TextData>()->framePageId);
    if (!box) return std::nullopt;
    EditTextObject(box);
  }
  return EditStep::ofSelection(name, isHeldInPlace);
}

bool startMove(const DragHand& hand) {
  std::optional<EditStep> step = beginStep(StringId::UndoMove);
  if (!step) return false;
  if (IsPageBox(selectedRecord())) return BeginPageBoxDrag({DragKind::Move}, std::move(*step), hand);
  BeginObjectDrag({DragKind::Move}, std::move(*step), {.hand = hand});
  return true;
}

bool startSize(int handle, const DragHand& hand) {
  std::optional<EditStep> step = beginStep(StringId::UndoSize);
  if (!step) return false;
  const PageObject* object = selectedRecord();
  if (IsPageBox(object)) return BeginPageBoxDrag({DragKind::Size, handle}, std::move(*step), hand);
  // The marks of a turned object stand round its place, so its corner is not where the mark is.
  const bool relative = hand.nudge == NudgeCode::None && IsObjectRotated(object) && !object->as<LineData>();
  if (relative) handle = handleOfMark(*object, handle);
  BeginObjectDrag({DragKind::Size, handle}, std::move(*step), {.hand = hand, .relative = relative});
  return true;
}

static bool startContentDrag(const Transform& transform, StringId name, Tool tool, const DragHand& hand) {
  std::optional<EditStep> step = beginStep(name);
  if (!step || !CanToolActOnObject(selectedRecord(), tool, ToolUse::Dragging)) return false;
  BeginObjectDrag(transform, std::move(*step), {.hand = hand});
  return true;
}

bool startTurn(const DragHand& hand) {
  return startContentDrag({DragKind::Turn}, StringId::UndoRotate, Tool::Rotate, hand);
}
bool startCrop(int handle, const DragHand& hand) {
  return startContentDrag({DragKind::Crop, handle}, StringId::UndoCrop, Tool::Crop, hand);
}
bool startScroll(const DragHand& hand) {
  return startContentDrag({DragKind::Scroll}, StringId::UndoScroll, Tool::Crop, hand);
}

bool startDragAtPress(PressKeys keys) {
  if (runningDrag()) return false;
  const Point press = toolState().pressPoint;
  const bool onSelection = isOnSelection(press);
  const std::optional<int> mark = selectionMarkAt(press);
  const DragHand hand{.constrained = keys.shift};
  switch (toolState().currentTool) {
    case Tool::Rotate:
      return onSelection && startTurn(hand);
    case Tool::Crop:
      return mark ? startCrop(*mark, hand) : onSelection && startScroll(hand);
    case Tool::Pointer:
      if (!onSelection) return startMarquee(keys.shift);
      if (mark) return startSize(*mark, hand);
      return keys.control ? !TestObjectLockFlag(selectedRecord()) && startCopyDrag() : startMove(hand);
    default:
      return false;
  }
}

}  // namespace fv
