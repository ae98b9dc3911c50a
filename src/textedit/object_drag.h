// One drag of the selected object, by the mouse or by keys: its working copy follows, and takes its place at the end.
#pragma once

#include <vector>

#include "model/objects.h"

namespace fv {

struct DragState {
  bool active = false;
  bool relative = false;  // the object goes by the pointer's way, not to the pointer
  DragParams running;     // where the pointer has brought it, before guides and limits
  Point centre;           // of a turn
  int nudgeCode = 0;      // 0 the mouse
  bool constrained = false;
  bool creates = false;          // the object is new: without the drag it would not be there
  bool slanted = false;          // a line in steps of 45 degrees
  std::vector<ObjectId> copied;  // selected again when their copy is given up
};
DragState& dragState();

// These four fill the slots of a drag. The view stores the pointer's place before each call, and makes it the previous
// one afterwards.
DragParams BeginObjectDrag();
void TrackObjectDrag();
void EndObjectDrag();
void CancelObjectDrag();

// Hundredths of a degree by which the pointer went round the centre.
int turnBetween(Point centre, Point from, Point to);

// When the user wants it and the pointer is outside the view.
void scrollWithPointer();

void CancelDrag();  // whatever runs, by its own procedure

}  // namespace fv
