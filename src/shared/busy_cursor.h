// The mouse pointer during waits, boxes and drags.
#pragma once

#include "platform/desktop/windows/pointer.h"

namespace fv {

// Waits are counted: the pointer comes back at the end of the outermost one.
enum class Busy : int { End = 1, Begin = 2, ShowAgain = 3, Reset = 4 };
bool SetBusyCursor(Busy change);  // whether a wait goes on
bool isBusy();

class BusyScope {
 public:
  BusyScope() { SetBusyCursor(Busy::Begin); }
  ~BusyScope() { SetBusyCursor(Busy::End); }
  BusyScope(const BusyScope&) = delete;
  BusyScope& operator=(const BusyScope&) = delete;
};

// A box or dialog in the middle of a wait or drag: the user has the pointer until it is closed.
class PointerForUser {
 public:
  PointerForUser();
  ~PointerForUser();
  PointerForUser(const PointerForUser&) = delete;
  PointerForUser& operator=(const PointerForUser&) = delete;
};

// The shape over the page view; the one before.
PointerShape SetCursorShape(PointerShape shape);

// For drags whose pointer must not reach the edge of the screen.
void CaptureAndHideCursor();
void ShowCursorAndRelease();

}  // namespace fv
