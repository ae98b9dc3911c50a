/*
 * Builds outlines, combines matrices and finds the pixels that a shape touches. Round shapes go
 * through addArc, which writes cubic curves, so a matrix can later be applied to the points alone.
 * boxOf and pixelsOf work in turn: the first bounds the points, the second cuts those bounds to
 * whole pixels of an area.
 */
#include "platform/graphics/types.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace fv {

void Path::addRect(const RectF& rect) {
  moveTo({rect.left, rect.top});
  lineTo({rect.right, rect.top});
  lineTo({rect.right, rect.bottom});
  lineTo({rect.left, rect.bottom});
  close();
}

void Path::addRoundRect(const RectF& rect, double radiusX, double radiusY) {
  // Radii stop at half a side, so opposite corners meet at most in the middle and never overlap.
  const double rx = std::min(radiusX, std::abs(rect.width()) / 2), ry = std::min(radiusY, std::abs(rect.height()) / 2);
  if (rx <= 0 || ry <= 0) return addRect(rect);
  const double left = std::min(rect.left, rect.right), right = std::max(rect.left, rect.right);
  const double top = std::min(rect.top, rect.bottom), bottom = std::max(rect.top, rect.bottom);
  moveTo({left, top + ry});
  // From the left (180) back to the top (90), which is clockwise on the screen. The straight sides
  // are the lines with which addArc joins each corner to the last.
  addArc({left, top, left + 2 * rx, top + 2 * ry}, 180, -90);
  addArc({right - 2 * rx, top, right, top + 2 * ry}, 90, -90);
  addArc({right - 2 * rx, bottom - 2 * ry, right, bottom}, 0, -90);
  addArc({left, bottom - 2 * ry, left + 2 * rx, bottom}, 270, -90);
  close();
}

void Path::addEllipse(const RectF& rect) {
  moveTo({rect.right, (rect.top + rect.bottom) / 2});
  addArc(rect, 0, -360);
  close();
}

void Path::addArc(const RectF& ellipse, double start, double sweep) {
  const PointF centre{(ellipse.left + ellipse.right) / 2, (ellipse.top + ellipse.bottom) / 2};
  const double rx = ellipse.width() / 2, ry = ellipse.height() / 2;
  // At most a quarter turn a piece, as one cubic follows longer arcs badly: 100 degrees take 2
  // pieces. The small subtraction keeps a rounding error above 90 from adding another, and a sweep
  // of 0 still gets one.
  const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / 90 - 1e-9)));
  const double step = sweep / pieces * std::numbers::pi / 180;
  const double reach = 4.0 / 3 * std::tan(step / 4);  // of a control point, in radii
  const auto at = [&](double angle, double along) {
    // The point on the ellipse, moved along its tangent by that many radii. The sine is subtracted
    // because y runs down.
    const double c = std::cos(angle), s = std::sin(angle);
    return PointF{centre.x + rx * (c - along * s), centre.y - ry * (s + along * c)};
  };
  double angle = start * std::numbers::pi / 180;
  const PointF first = at(angle, 0);
  // After a Close the next contour needs its own Move. Otherwise a line is added only if there is
  // a real gap, measured against the radii, so rounding leaves no tiny segments.
  if (empty() || steps.back() == Step::Close) {
    moveTo(first);
  } else if (std::hypot(points.back().x - first.x, points.back().y - first.y) >
             1e-9 * (1 + std::abs(rx) + std::abs(ry))) {
    lineTo(first);
  }
  for (int i = 0; i < pieces; ++i, angle += step)
    cubicTo(at(angle, reach), at(angle + step, -reach), at(angle + step, 0));
}

void Path::add(const Path& other) {
  steps.insert(steps.end(), other.steps.begin(), other.steps.end());
  points.insert(points.end(), other.points.begin(), other.points.end());
}

Matrix Matrix::rotation(double degrees) {
  const double quarter = degrees / 90;
  // Exact zeros also matter to keepsRectangles, which compares with 0. For -90 degrees the turn is
  // 3, so the sine is -1 and the cosine 0.
  if (quarter == std::round(quarter)) {  // quarter turns keep whole pixels whole
    constexpr int Sine[] = {0, 1, 0, -1};
    const int turn = int(((long long)quarter % 4 + 4) % 4);
    const double s = Sine[turn], c = Sine[(turn + 1) % 4];
    return {c, -s, s, c, 0, 0};
  }
  const double angle = degrees * std::numbers::pi / 180;
  const double s = std::sin(angle), c = std::cos(angle);
  return {c, -s, s, c, 0, 0};
}

// The order counts: a shift by 10 and then a scaling by 2 gives dx 20, the other way round 10.
Matrix Matrix::then(const Matrix& m) const {
  return {a * m.a + b * m.c, a * m.b + b * m.d,          c * m.a + d * m.c,
          c * m.b + d * m.d, dx * m.a + dy * m.c + m.dx, dx * m.b + dy * m.d + m.dy};
}

Matrix Matrix::inverted() const {
  const double det = determinant();
  if (det == 0 || !std::isfinite(det)) return {};
  return {d / det, -b / det, -c / det, a / det, (c * dy - d * dx) / det, (b * dx - a * dy) / det};
}

Path mapped(const Path& path, const Matrix& matrix) {
  Path result = path;
  for (PointF& point : result.points) point = matrix.map(point);
  return result;
}

RectF boxOf(std::span<const PointF> points) {
  constexpr double Far = std::numeric_limits<double>::max();
  // Inside out, so the first finite point sets all four sides.
  RectF box{Far, Far, -Far, -Far};
  for (const PointF& p : points) {
    if (!std::isfinite(p.x) || !std::isfinite(p.y)) continue;
    box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
  }
  return box;
}

Rect pixelsOf(const RectF& box, const Rect& area) {
  // Cut before it is rounded: a box may lie far beyond whole numbers, on either side.
  const auto within = [](double v, int low, int high) { return std::min(std::max<double>(v, low), double(high)); };
  // Rounds outwards: 2.3 to 7.1 gives 2 to 8. A box wholly outside the area, or the inside-out one
  // of boxOf, comes out empty.
  return {int(std::floor(within(box.left, area.left, area.right))),
          int(std::floor(within(box.top, area.top, area.bottom))),
          int(std::ceil(within(box.right, area.left, area.right))),
          int(std::ceil(within(box.bottom, area.top, area.bottom)))};
}

}  // namespace fv
