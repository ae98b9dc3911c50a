// Drags of what lies over the page and is no object: guides, the rulers' zero point, notes.
#pragma once

#include "drawing/interaction_slots.h"
#include "platform/desktop/pointer.h"

namespace fv {

// The slots that tell one mark from another: dragValueGetter where it stands, trackProc its new place, drawMarkProc and
// eraseMarkProc, releaseActionProc, cancelActionProc, and snapProc where guides attract it.
struct MarkDrag {
  int command = 0;
  PointerShape pointer = PointerShape::Move;
  bool scrolls = false;  // the view follows the pointer beyond its edge
  DragSlots slots;
};
void BeginTrackingDrag(MarkDrag drag);

}  // namespace fv
