// Plain values that every folder uses: points, rectangles, colors, paths and pictures.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace fv {

struct Point {
  int x = 0;
  int y = 0;
  friend bool operator==(const Point&, const Point&) = default;
};

struct Size {
  int width = 0;
  int height = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

// Right and bottom are the first coordinates outside.
struct Rect {
  int left = 0;
  int top = 0;
  int right = 0;
  int bottom = 0;

  int width() const { return right - left; }
  int height() const { return bottom - top; }
  bool empty() const { return right <= left || bottom <= top; }
  bool contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
  Rect intersected(const Rect& r) const {
    return {std::max(left, r.left), std::max(top, r.top), std::min(right, r.right), std::min(bottom, r.bottom)};
  }
  bool intersects(const Rect& r) const { return !intersected(r).empty(); }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// Device pixels with a fraction; whole numbers lie on the edges between pixels.
struct PointF {
  double x = 0;
  double y = 0;
  PointF() = default;
  constexpr PointF(double px, double py) : x(px), y(py) {}
  constexpr PointF(Point p) : x(p.x), y(p.y) {}
  friend bool operator==(const PointF&, const PointF&) = default;
};

struct RectF {
  double left = 0;
  double top = 0;
  double right = 0;
  double bottom = 0;
  RectF() = default;
  constexpr RectF(double l, double t, double r, double b) : left(l), top(t), right(r), bottom(b) {}
  constexpr RectF(const Rect& r) : left(r.left), top(r.top), right(r.right), bottom(r.bottom) {}
  double width() const { return right - left; }
  double height() const { return bottom - top; }
  friend bool operator==(const RectF&, const RectF&) = default;
};

struct Color {
  std::uint8_t red = 0;
  std::uint8_t green = 0;
  std::uint8_t blue = 0;
  std::uint8_t alpha = 255;

  // The stored form: red in the lowest byte, then green, then blue.
  static constexpr Color fromValue(std::uint32_t value) {
    return {std::uint8_t(value), std::uint8_t(value >> 8), std::uint8_t(value >> 16)};
  }
  constexpr std::uint32_t value() const { return red | std::uint32_t(green) << 8 | std::uint32_t(blue) << 16; }
  constexpr Color withAlpha(std::uint8_t a) const { return {red, green, blue, a}; }
  friend bool operator==(const Color&, const Color&) = default;
};

inline constexpr Color Black{0, 0, 0};
inline constexpr Color White{255, 255, 255};

enum class FillRule { Alternate, Winding };

using Polygon = std::vector<PointF>;

// An outline of lines and curves. Every Move begins a contour; filling closes it.
class Path {
 public:
  enum class Step : std::uint8_t { Move, Line, Quad, Cubic, Close };  // take 1, 1, 2, 3 and 0 points

  void moveTo(PointF p) { add(Step::Move, {p}); }
  void lineTo(PointF p) { add(Step::Line, {p}); }
  void quadTo(PointF control, PointF end) { add(Step::Quad, {control, end}); }
  void cubicTo(PointF first, PointF second, PointF end) { add(Step::Cubic, {first, second, end}); }
  void close() { steps.push_back(Step::Close); }
  void addPolygon(const Polygon& polygon) {
    for (std::size_t i = 0; i < polygon.size(); ++i) i == 0 ? moveTo(polygon[i]) : lineTo(polygon[i]);
    if (!polygon.empty()) close();
  }
  // Clockwise on the screen. A radius may be 0.
  void addRect(const RectF& rect);
  void addRoundRect(const RectF& rect, double radiusX, double radiusY);
  void addEllipse(const RectF& rect);
  // A part of the ellipse in the rectangle, joined to what is there by a line. Degrees, counter-clockwise from the
  // right.
  void addArc(const RectF& ellipse, double start, double sweep);
  void add(const Path& other);
  bool empty() const { return steps.empty(); }

  std::vector<Step> steps;
  std::vector<PointF> points;

 private:
  void add(Step step, std::initializer_list<PointF> at) {
    steps.push_back(step);
    points.insert(points.end(), at);
  }
};

// x' = a x + c y + dx, y' = b x + d y + dy.
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, dx = 0, dy = 0;

  static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static Matrix scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  static Matrix rotation(double degrees);  // counter-clockwise on the screen, whose y runs down

  PointF map(PointF p) const { return {a * p.x + c * p.y + dx, b * p.x + d * p.y + dy}; }
  Matrix then(const Matrix& next) const;  // this one first
  double determinant() const { return a * d - b * c; }
  Matrix inverted() const;  // the identity when there is no inverse
  bool keepsRectangles() const { return (b == 0 && c == 0) || (a == 0 && d == 0); }
  friend bool operator==(const Matrix&, const Matrix&) = default;
};

Path mapped(const Path& path, const Matrix& matrix);

// The smallest box round the points that are sound; without any, right lies left of left.
RectF boxOf(std::span<const PointF> points);
// All pixels of the area that the box touches.
Rect pixelsOf(const RectF& box, const Rect& area);

}  // namespace fv
