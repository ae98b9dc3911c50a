// The selected object is moved, sized and turned by keys. All steps until the keys are let go are one undo step.
#pragma once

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

// Whether the object changed. The sequence goes on while the key repeats.
bool NudgeSelection(NudgeCode code, bool repeating = false);
void EndNudge();
bool isNudging();

}  // namespace fv
