// Edges of panels, fields and buttons that the program draws itself, by the numbers that dialogs use. The interface is
// flat: what used to be raised or sunken differs by the colors of its edge and its inside.
#pragma once

#include "platform/graphics/surface.h"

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
  HorizontalBand = 9,  // these two have their long edges only
  VerticalBand = 10,
  LeftEdge = 11,
  TopEdge = 12,
  RightEdge = 13,
  BottomEdge = 14,
  GroupFrame = 15,
  Field = 16,
};
void DrawBevelFrame(Surface& surface, const Rect& rect, Bevel style, bool fill);

}  // namespace fv
