// Boxes and ovals as areas: their line and what lies within it. In device pixels; straight sides lie on whole ones.
#pragma once

#include "drawing/view/view_mapping.h"
#include "model/objects/objects.h"

namespace fv {

struct ShapeAreas {
  Path line;          // to be filled by the winding rule
  Path interior;      // up to the inner edge of the line
  bool flat = false;  // too flat to have an interior: all of it is line
};

struct ShapePlace {
  ObjectKindCode kind = ObjectKindCode::Box;
  Rect rect;
  Point centre;  // that it is turned about
};

ShapeAreas shapeAreas(const ViewMapping& mapping, const ShapePlace& place, const ShapeStyle& style);

}  // namespace fv
