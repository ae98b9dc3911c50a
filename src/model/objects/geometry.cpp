#include "model/objects/geometry.h"

#include <cmath>
#include <numbers>

#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

int ClampCoord(std::int64_t value) { return int(std::clamp<std::int64_t>(value, CoordMin, CoordMax)); }

std::int64_t roundedQuotient(std::int64_t dividend, std::int64_t divisor) {
  const std::int64_t half = std::abs(divisor) / 2;
  return (dividend < 0 ? dividend - half : dividend + half) / divisor;
}

static Rect ordered(Rect rect) {
  if (rect.left > rect.right) std::swap(rect.left, rect.right);
  if (rect.top > rect.bottom) std::swap(rect.top, rect.bottom);
  return rect;
}

Rect InflateRectClamped(const Rect& rect, const Standoffs& by) {
  return ordered({ClampCoord(std::int64_t(rect.left) - by.left), ClampCoord(std::int64_t(rect.top) - by.top),
                  ClampCoord(std::int64_t(rect.right) + by.right), ClampCoord(std::int64_t(rect.bottom) + by.bottom)});
}

Rect InflateRectClamped(const Rect& rect, std::int64_t dx, std::int64_t dy) {
  const int x = ClampCoord(dx), y = ClampCoord(dy);
  return InflateRectClamped(rect, Standoffs{x, y, x, y});
}

Point offsetPoint(Point point, std::int64_t dx, std::int64_t dy) {
  return {ClampCoord(point.x + dx), ClampCoord(point.y + dy)};
}

Rect offsetRect(const Rect& rect, std::int64_t dx, std::int64_t dy) {
  return {ClampCoord(rect.left + dx), ClampCoord(rect.top + dy), ClampCoord(rect.right + dx),
          ClampCoord(rect.bottom + dy)};
}

static bool holds(const Rect& outer, const Rect& inner) {
  return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
         inner.bottom <= outer.bottom;
}

RectRelation GetRectRelation(const Rect& a, const Rect& b) {
  if (a.right < b.left || b.right < a.left || a.bottom < b.top || b.bottom < a.top) return RectRelation::Disjoint;
  if (holds(b, a)) return RectRelation::Inside;
  return holds(a, b) ? RectRelation::Around : RectRelation::Overlapping;
}

Rect UnionRects(const Rect& a, const Rect& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

Corners RectToPolygon(const Rect& rect) {
  return {Point{rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
}

Rect cornerBounds(std::span<const Point> points) {
  if (points.empty()) return {};
  Rect bounds{points[0].x, points[0].y, points[0].x, points[0].y};
  for (Point p : points) bounds = UnionRects(bounds, {p.x, p.y, p.x, p.y});
  return bounds;
}

int WrapAngle(std::int64_t angle) {
  const std::int64_t rest = angle % FullTurn;
  return int(rest < 0 ? rest + FullTurn : rest);
}

void RotatePoints(std::span<Point> points, Point centre, std::int64_t angle) {
  const int turn = WrapAngle(angle);
  if (turn == 0) return;
  double sine = 0, cosine = 0;
  switch (turn) {  // quarter turns are exact
    case 9000:
      sine = 1;
      break;
    case 18000:
      cosine = -1;
      break;
    case 27000:
      sine = -1;
      break;
    default:
      sine = std::sin(turn * std::numbers::pi / 18000);
      cosine = std::cos(turn * std::numbers::pi / 18000);
  }
  for (Point& p : points) {
    const double x = double(p.x) - centre.x, y = double(p.y) - centre.y;
    p = {ClampCoord(centre.x + std::llround(x * cosine + y * sine)),
         ClampCoord(centre.y + std::llround(y * cosine - x * sine))};
  }
}

std::optional<Point> GetRectAnchorPoint(const Rect& rect, int anchor) {
  if (anchor < 1 || anchor > 9 || anchor == 5) {
    ReportInternalError(ErrorCode::GetRectAnchorPoint4411);
    return std::nullopt;
  }
  const auto place = [](int first, int last, int third) {
    return third == 0 ? first : third == 2 ? last : int((std::int64_t(first) + last) >> 1);
  };
  return Point{place(rect.left, rect.right, (anchor - 1) % 3), place(rect.bottom, rect.top, (anchor - 1) / 3)};
}

bool ResizeRectToPoint(int anchor, Rect& rect, Point point) {
  if (anchor < 1 || anchor > 9 || anchor == 5) {
    ReportInternalError(ErrorCode::ResizeRectToPoint4415);
    return false;
  }
  if (anchor % 3 == 1) rect.left = point.x;
  if (anchor % 3 == 0) rect.right = point.x;
  if (anchor >= 7) rect.top = point.y;
  if (anchor <= 3) rect.bottom = point.y;
  return true;
}

PasteboardFit FitRectToPasteboard(const Rect& rect) {
  const auto shift = [](std::int64_t first, std::int64_t last) {
    if (first < -PasteboardLimit || last - first > 2 * PasteboardLimit) return -PasteboardLimit - first;
    return last > PasteboardLimit ? PasteboardLimit - last : std::int64_t(0);
  };
  const Point by{ClampCoord(shift(rect.left, rect.right)), ClampCoord(shift(rect.top, rect.bottom))};
  const bool fits = rect.left >= -PasteboardLimit && rect.right <= PasteboardLimit && rect.top >= -PasteboardLimit &&
                    rect.bottom <= PasteboardLimit;
  return {fits, fits ? Point{} : by};
}

int ScaleBetween(int v, int a0, int a1, int b0, int b1) {
  if (a0 == a1) return b0;
  const std::int64_t way = ClampCoord(std::int64_t(v) - a0), range = ClampCoord(std::int64_t(b1) - b0);
  return ClampCoord(b0 + roundedQuotient(way * range, std::int64_t(a1) - a0));
}

Point scaledPoint(Point p, const Rect& from, const Rect& to) {
  return {ScaleBetween(p.x, from.left, from.right, to.left, to.right),
          ScaleBetween(p.y, from.top, from.bottom, to.top, to.bottom)};
}

Rect scaledRect(const Rect& rect, const Rect& from, const Rect& to) {
  const Point a = scaledPoint({rect.left, rect.top}, from, to), b = scaledPoint({rect.right, rect.bottom}, from, to);
  return {a.x, a.y, b.x, b.y};
}

Point PerpendicularOffset(Point start, Point end, int length) {
  const double across = std::abs(double(start.x) - end.x), down = std::abs(double(start.y) - end.y);
  const double distance = std::trunc(std::hypot(across, down));
  if (distance == 0) return {length, 0};  // such a line is drawn one unit long downwards
  const float ratio = float(length / distance);
  return {ClampCoord(std::int64_t(down * ratio + 0.5)), ClampCoord(std::int64_t(across * ratio + 0.5))};
}

}  // namespace fv
