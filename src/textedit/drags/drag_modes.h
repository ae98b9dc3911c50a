// The drags of the selected object. Each start records its undo step and begins the drag; without an object, and for a
// locked one, nothing happens and the answer is false.
//
// A mouse handler stores the place of the press in `toolState()`, then calls `startDragAtPress`, 3 pixels away from it,
// `stepDrag` for each move and for the release, and `endDrag`.
#pragma once

#include "textedit/drags/object_drag.h"

namespace fv {

// What the tool and the place of the press mean: move, size, turn, crop, scroll, a copy with Control, or a marquee.
struct PressKeys {
  bool control = false;
  bool shift = false;
};
bool startDragAtPress(PressKeys keys = {});

// Handles are keys of the keypad; of a line 7 is its start, any other its end.
bool startMove(const DragHand& hand = {});
bool startSize(int handle, const DragHand& hand = {});
bool startTurn(const DragHand& hand = {});
bool startCrop(int handle, const DragHand& hand = {});
bool startScroll(const DragHand& hand = {});

}  // namespace fv
