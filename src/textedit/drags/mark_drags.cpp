#include "textedit/drags/mark_drags.h"

#include "drawing/view/ruler_marks.h"
#include "drawing/view/view_scroll.h"
#include "shared/busy_cursor.h"
#include "shared/program_hub.h"
#include "textedit/drags/interaction_mode.h"

namespace fv {

void MarkDrag::begin() {
  SetCursorShape(pointer_);
  start_ = place();
  show();
  UpdateRulerLayout();
}

// The mark goes by the pointer's way since the press, so a limit that held it back leaves no distance behind.
void MarkDrag::step(Point document) {
  hide();
  moveTo({start_.x + document.x - press_.x, start_.y + document.y - press_.y});
  if (followsPointer()) scrollAtEdge();
  show();
}

void MarkDrag::leave() const {
  UpdateRulerLayout();
  UpdateCursorShape();
  SetStatusPrompt(IdlePrompt);
}

void MarkDrag::end() {
  hide();
  showSelectedText();
  release();
  leave();
}

void MarkDrag::cancel() {
  hide();
  showSelectedText();
  giveUp();
  leave();
}

}  // namespace fv
