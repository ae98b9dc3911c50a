// The mouse pointer: its shapes by number, hiding, and movement that no edge of the screen stops; how fast the user's
// hands are.
#pragma once

#include "platform/desktop/windows/canvas.h"
#include "platform/graphics/types.h"

namespace fv {

enum class PointerShape : int {
  Arrow = 0,
  Wait = 1,
  LeftRight = 9600,
  UpDown = 9601,
  Move = 9602,
  LineEndRising = 9603,
  CrossWithObject = 9604,
  Cross = 9605,
  Text = 9606,
  NewText = 9607,
  Rotate = 9608,
  Crop = 9609,
  Zoom = 9610,
  Hand = 9611,  // closed while a button is down
  PlacePicture = 9612,
  PlaceText = 9613,
  LinkFrames = 9614,
  FallingDiagonal = 9625,
  RisingDiagonal = 9626,
  Link = 9628,
  Forbidden = 9632,
  LineEndFalling = 9659,
  Copy = 9660,
};

// Over every window, until it is taken back: waits and drags that leave their window.
void holdPointer(PointerShape shape);
void releasePointer();

Point pointerPosition();        // on the screen
void movePointer(Point place);  // a wish: some desktops don't let programs do it
Canvas canvasUnderPointer();

// Counted: shown while the count is 0 or more, as it is at the start. Both give the new count.
int hidePointer();
int showPointer();
// How far the mouse went since the last call while the pointer was hidden, also beyond the edge of the screen.
Point takePointerMovement();

inline constexpr int BetweenPresses = 400;  // milliseconds: a third press that comes later than that is a first one
int keyRepeatTime();                        // in milliseconds, as the user has set it; always 31 where no desktop is

}  // namespace fv
