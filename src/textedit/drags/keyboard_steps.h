// The selected object is moved, sized and turned by keys. All steps until the keys are let go are one undo step.
#pragma once

#include "model/objects/objects.h"

namespace fv {

enum class NudgeCode {
  None = 0,
  Left = 4,
  Right = 5,
  Up = 8,
  Down = 9,
  Narrower = 12,
  Wider = 13,
  Lower = 16,
  Higher = 17,
  TurnLeft = 20,
  TurnRight = 21,
};

// Whether the object changed. With the key held the sequence stays open, and EndNudge closes it when the key is let go,
// or when anything else happens.
bool NudgeSelection(NudgeCode code, bool held = false);
void EndNudge();
bool isNudging();

// Where a step brings an object that is dragged.
DragParams nudged(NudgeCode code, int handle, const PageObject& object, const DragParams& from);

}  // namespace fv
