// A whole picture on the sheet, as PostScript wants to hear it: from its lower left corner.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

struct TurnedPlace {
  PointF at;         // device pixels, as width and height
  double angle = 0;  // degrees, clockwise
  double width = 0;
  double height = 0;
};
TurnedPlace turnedPlaceOf(const DrawContext& context, const PageObject& picture);

}  // namespace fv
