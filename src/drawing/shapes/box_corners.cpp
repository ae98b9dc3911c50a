#include "drawing/shapes/box_corners.h"

#include <cmath>
#include <numbers>

namespace fv {

void CornerCurve::append(Path& path) const {
  if (path.points.back() != points[0]) path.lineTo(points[0]);
  if (curved) return path.cubicTo(points[1], points[2], points[3]);
  for (int i = 1; i < count; ++i) path.lineTo(points[i]);
}

void CornerCurve::appendReversed(Path& path) const {
  CornerCurve back = *this;
  std::reverse(back.points.begin(), back.points.begin() + count);
  back.append(path);
}

// Below, a corner is seen as the top left one with its outer corner at 0, from the left side to the top.

static CornerCurve pointsOf(std::initializer_list<PointF> points) {
  CornerCurve curve;
  std::ranges::copy(points, curve.points.begin());
  curve.count = int(points.size());
  return curve;
}

static CornerCurve roundCorner(const BoxCorner& shape, PointF thickness, PointF inset) {
  static constexpr double Handle = 0.5522847498;  // of a quarter circle, against its radius
  const PointF centre{thickness.x + shape.radiusX, thickness.y + shape.radiusY};
  const double towardsTop = (centre.y - inset.y) * Handle, towardsLeft = (centre.x - inset.x) * Handle;
  return {{PointF{inset.x, centre.y},
           {inset.x, centre.y - towardsTop},
           {centre.x - towardsLeft, inset.y},
           {centre.x, inset.y}},
          4,
          true};
}

// Part of a circle round the outer corner. Where the line is thick against its radius, the circle doesn't reach into
// the box any more.
static CornerCurve hollowCorner(const BoxCorner& shape, PointF inset) {
  const double x = shape.radiusX + inset.x, y = shape.radiusY + inset.y;
  const double first = std::asin(inset.x / x), last = std::numbers::pi / 2 - std::asin(inset.y / y);
  if (!(first < last)) return pointsOf({inset});
  const double handle = 4.0 / 3 * std::tan((last - first) / 4);
  const PointF start{inset.x, y * std::cos(first)}, end{x * std::sin(last), inset.y};
  return {{start,
           {start.x + handle * x * std::cos(first), start.y - handle * y * std::sin(first)},
           {end.x - handle * x * std::cos(last), end.y + handle * y * std::sin(last)},
           end},
          4,
          true};
}

static CornerCurve cutCorner(const BoxCorner& shape, PointF inset) {
  static const double Shift = std::numbers::sqrt2 - 1;  // of a parallel to a slanting edge, along the sides
  const PointF start{inset.x, shape.radiusY + Shift * inset.y}, end{shape.radiusX + Shift * inset.x, inset.y};
  if (start.y <= inset.y || end.x <= inset.x) return pointsOf({inset});
  return pointsOf({start, end});
}

static CornerCurve topLeftCurve(const BoxCorner& shape, PointF thickness, PointF inset) {
  const PointF notch{shape.radiusX + inset.x, shape.radiusY + inset.y};
  switch (shape.kind) {
    case CornerKind::Round:
      return roundCorner(shape, thickness, inset);
    case CornerKind::InvertedRound:
      return hollowCorner(shape, inset);
    case CornerKind::InvertedSquare:
      return pointsOf({{inset.x, notch.y}, notch, {notch.x, inset.y}});
    case CornerKind::StraightEdged:
      return cutCorner(shape, inset);
    case CornerKind::Square:
      break;
  }
  return pointsOf({inset});
}

CornerCurve BuildCornerCurve(int corner, const BoxCorner& shape, PointF outerCorner, PointF thickness, PointF inset) {
  CornerCurve curve = topLeftCurve(shape, thickness, inset);
  const int right = corner == 1 || corner == 2 ? -1 : 1, down = corner >= 2 ? -1 : 1;
  for (PointF& point : curve.points) point = {outerCorner.x + right * point.x, outerCorner.y + down * point.y};
  if (corner % 2) std::reverse(curve.points.begin(), curve.points.begin() + curve.count);
  return curve;
}

void FitCornerRadii(std::array<BoxCorner, 4>& corners, double width, double height) {
  const std::array<BoxCorner, 4> before = corners;
  const auto fitted = [](double radius, double neighbour, double side) {
    return side - neighbour < radius ? side * radius / (radius + neighbour) : radius;
  };
  for (int i = 0; i < 4; ++i) {
    const int beside = i ^ 1, aboveOrBelow = 3 - i;
    const double x = before[i].radiusX, y = before[i].radiusY;
    // Both ways in the same measure, or a round corner would become oval.
    const double factor = std::min(x > 0 ? fitted(x, before[beside].radiusX, width) / x : 0,
                                   y > 0 ? fitted(y, before[aboveOrBelow].radiusY, height) / y : 0);
    corners[i].radiusX = x * factor;
    corners[i].radiusY = y * factor;
  }
}

}  // namespace fv
