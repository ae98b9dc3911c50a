// Raised and sunken edges of panels and buttons that the program draws itself.
#pragma once

#include "platform/surface.h"

namespace fv {

enum class Bevel {
  Flat = 0,
  Raised = 1,
  Sunken = 2,
  Etched = 3,
  RaisedThin = 4,
  SunkenThin = 5,
  Button = 6,
  PressedButton = 7,
  BackgroundOnly = 8,
  HorizontalRuler = 9,  // these two on the long edges only
  VerticalRuler = 10,
  LeftEdge = 11,
  TopEdge = 12,
  RightEdge = 13,
  BottomEdge = 14,
  GroupFrame = 15,
  SunkenField = 16,
};
void DrawBevelFrame(Surface& surface, const Rect& rect, Bevel style, bool fill);

}  // namespace fv
