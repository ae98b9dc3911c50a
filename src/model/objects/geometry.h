// Rectangles, anchors and rotation in document units. Sums and products are formed in 64 bits and clamped at the end.
#pragma once

#include <optional>
#include <span>

#include "model/types.h"

namespace fv {

int ClampCoord(std::int64_t value);

// Half away from zero.
std::int64_t roundedQuotient(std::int64_t dividend, std::int64_t divisor);

// A pair of sides that has crossed is exchanged.
Rect InflateRectClamped(const Rect& rect, std::int64_t dx, std::int64_t dy);
Rect InflateRectClamped(const Rect& rect, const Standoffs& by);
Rect offsetRect(const Rect& rect, std::int64_t dx, std::int64_t dy);
Point offsetPoint(Point point, std::int64_t dx, std::int64_t dy);

// Rectangles that share only an edge are not disjoint.
enum class RectRelation { Inside = 1, Around = 2, Disjoint = 3, Overlapping = 4 };
RectRelation GetRectRelation(const Rect& a, const Rect& b);
inline bool areDisjoint(const Rect& a, const Rect& b) { return GetRectRelation(a, b) == RectRelation::Disjoint; }

inline constexpr Rect EmptyUnion{PasteboardLimit, PasteboardLimit, -PasteboardLimit, -PasteboardLimit};
Rect UnionRects(const Rect& a, const Rect& b);

Corners RectToPolygon(const Rect& rect);
// The corners themselves lie on the sides.
Rect cornerBounds(std::span<const Point> points);

int WrapAngle(std::int64_t angle);  // into 0..35999
void RotatePoints(std::span<Point> points, Point centre, std::int64_t angle);

// Anchors are named like the keys of a numeric keypad: 7 is the top left corner, 3 the bottom right one.
std::optional<Point> GetRectAnchorPoint(const Rect& rect, int anchor);
// Moves the sides that the anchor names to the point; they may cross.
bool ResizeRectToPoint(int anchor, Rect& rect, Point point);

struct PasteboardFit {
  bool fits = true;
  Point shift;  // the smallest that brings the rectangle back
};
PasteboardFit FitRectToPasteboard(const Rect& rect);

// b0 + (v - a0) x (b1 - b0) / (a1 - a0), rounded; b0 when a0 = a1.
int ScaleBetween(int v, int a0, int a1, int b0, int b1);
// What lies in one rectangle as it lies in another.
Point scaledPoint(Point point, const Rect& from, const Rect& to);
Rect scaledRect(const Rect& rect, const Rect& from, const Rect& to);

// Offset of the given length square to the segment, without signs.
Point PerpendicularOffset(Point start, Point end, int length);

}  // namespace fv
