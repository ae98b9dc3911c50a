#include "textedit/caret/dropped_text.h"

#include "drawing/view/invalidation.h"
#include "drawing/view/view_marks.h"
#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"
#include "model/tool_state.h"
#include "shared/busy_cursor.h"
#include "shared/system_services.h"
#include "text/doors.h"
#include "text/flow/frame_links.h"
#include "text/flow/reflow_queue.h"
#include "textedit/drags/object_drag.h"
#include "textedit/layout/frame_linking.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/picking.h"

namespace fv {

static constexpr int FlowsAroundObjects = 0x0101;

static PageObject* underPointer(Tool tool) { return PickObjectAtPointer(tool, PickFrom::BelowSelection); }

PageObject* frameForDroppedText() {
  PageObject* text = selectedRecord();
  if (!text || !text->isText() || !(SafeGetKeyState(Key::F2) || SafeGetKeyState(Key::F4))) return nullptr;
  if (TestFrameFlag(text, FrameFlags::KeepAsFreeText)) return nullptr;
  PageObject* box = underPointer(Tool::Pointer);
  return box && IsPageBox(box) && CanLinkFrames(box, text, 0) ? box : nullptr;
}

void showDropTarget() {
  const SelectionDrag* drag = selectionDrag();
  if (!drag || drag->kind() != DragKind::Move || drag->byKeys()) return;
  if (const PageObject* box = frameForDroppedText()) {
    showMark(MarkKind::LinkTarget, NoObject, linkableMarks({box->bounds}));
    SetCursorShape(PointerShape::LinkFrames);
  } else if (isMarkShown(MarkKind::LinkTarget)) {
    hideDropTarget();
    SetCursorShape(drag->pointer());
  }
}

void hideDropTarget() { hideMark(MarkKind::LinkTarget); }

void dropIntoFrame(PageObject* text, PageObject* box) {
  const FramePageId frame = BoxPageId(box);
  PageObject* hit = underPointer(Tool::Text);
  const bool onText = hit && hit->isText() && hit->as<TextData>()->framePageId == frame;
  EndObjectEdit();
  InvalidateObject(text);
  SetObjectRotation(ChangeMode::Set, text, 0);
  text->as<TextData>()->wrapWord = FlowsAroundObjects;
  RelinkFrame(text, nullptr, onText ? hit : box, onText ? LinkMode::AfterBlockQueued : LinkMode::EndOfStory);
  RunPendingReflow(ViewUpdate::Later);
  EditTextObject(PageBoxItem(frame));
}

}  // namespace fv
