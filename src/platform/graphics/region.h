// An area of whole device pixels, kept as bands of rectangles: from the top down, then from left to right, none
// touching another at its side.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/types.h"

namespace fv {

class Region {
 public:
  Region() = default;
  Region(const Rect& rect);
  static constexpr Rect Everywhere{-(1 << 20), -(1 << 20), 1 << 20, 1 << 20};
  // The pixels of the area whose centres lie inside.
  static Region fromPolygon(std::span<const PointF> points, FillRule rule = FillRule::Alternate,
                            const Rect& area = Everywhere);
  static Region fromPath(const Path& path, FillRule rule = FillRule::Alternate, const Rect& area = Everywhere);

  bool empty() const { return rects_.empty(); }
  Rect bounds() const;
  std::span<const Rect> rects() const { return rects_; }
  bool contains(Point point) const;
  bool intersects(const Rect& rect) const;

  Region united(const Region& other) const;
  Region intersected(const Region& other) const;
  Region without(const Region& other) const;
  Region exclusiveOr(const Region& other) const;
  Region moved(int dx, int dy) const;

  friend bool operator==(const Region&, const Region&) = default;

 private:
  std::vector<Rect> rects_;
};

}  // namespace fv
