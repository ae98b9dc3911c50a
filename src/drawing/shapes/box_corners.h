// The corners of boxes: how an outline goes round them.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// One to three straight points, or the four of a curve.
struct CornerCurve {
  std::array<PointF, 4> points;
  int count = 1;
  bool curved = false;

  PointF start() const { return points[0]; }
  PointF end() const { return points[count - 1]; }
  void append(Path& path) const;  // to where the path has come
  void appendReversed(Path& path) const;
};

struct BoxCorner {
  CornerKind kind = CornerKind::Square;
  double radiusX = 0;  // at the inner edge of the line
  double radiusY = 0;
};

// The outlines of a line of some thickness run side by side: they share a centre where they are curved. This one lies
// that far within the outer one. Corners are counted clockwise from the top left one, and passed that way.
CornerCurve BuildCornerCurve(int corner, const BoxCorner& shape, PointF outerCorner, PointF thickness, PointF inset);

// Corners that need more than a side are made smaller in proportion.
void FitCornerRadii(std::array<BoxCorner, 4>& corners, double width, double height);

}  // namespace fv
