// One drag of the selected object, by the mouse or by keys: its working copy follows, and takes its place at the end.
#pragma once

#include "model/objects.h"

namespace fv {

// How a value follows the pointer and what is shown of it.
enum class DragKind {
  Absolute = 0,  // the value goes to the pointer: sizes, crops, turns, new objects
  Outline = 2,   // the others go by the pointer's way
  Picture = 3,
  Large = 4,
  FrameBox = 5,
};

struct DragState {
  bool active = false;
  DragKind kind = DragKind::Absolute;
  DragParams running;  // where the pointer has brought the object, before guides and limits
  Point centre;        // of a turn
  int nudgeCode = 0;   // 0 the mouse
  bool changed = false;
  double proportion = 0;  // width by height to be kept; 0 free
};
DragState& dragState();

DragParams BeginObjectDrag();
void TrackObjectDrag();
void EndObjectDrag();
void CancelObjectDrag();

// Hundredths of a degree by which the pointer went round the centre.
int turnBetween(Point centre, Point from, Point to);

void CancelDrag();  // whatever runs, by its own procedure

}  // namespace fv
