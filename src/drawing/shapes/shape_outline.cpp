#include "drawing/shapes/shape_outline.h"

#include <cmath>
#include <numbers>

#include "drawing/shapes/box_corners.h"
#include "drawing/shapes/wide_lines.h"
#include "model/objects/geometry.h"

namespace fv {

namespace {

class Frame {
 public:
  Frame(const ViewMapping& mapping, const ShapePlace& place, const ShapeStyle& style, bool slanted);
  ShapeAreas areas() const;

 private:
  using Outline = std::array<CornerCurve, 4>;

  void placeLine(RectF rect, bool limited);
  void shapeCorners(const ShapeStyle& style);
  Outline outline(PointF inset) const;
  void addRing(Path& path, PointF from, PointF to) const;
  void addBoxDashes(Path& path) const;
  void addOvalDashes(Path& path) const;
  void addLine(Path& path) const;
  ShapeAreas flat() const;
  DashLengths dashes(bool across) const;

  const ViewMapping& mapping_;
  const bool oval_;
  const bool slanted_;
  const LinePlacement placement_;
  const LineKind& lineKind_;
  RectF outer_;
  PointF thickness_;
  std::array<BoxCorner, 4> corners_;
};

}  // namespace

static RectF normalized(const RectF& r) {
  return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right), std::max(r.top, r.bottom)};
}

static RectF grown(const RectF& r, PointF by) { return {r.left - by.x, r.top - by.y, r.right + by.x, r.bottom + by.y}; }

// The least width that fills the whole shape.
static std::int64_t fillingWidth(const Rect& rect, LinePlacement placement) {
  const std::int64_t width = std::int64_t(rect.right) - rect.left, height = std::int64_t(rect.bottom) - rect.top;
  const std::int64_t side = std::min(std::abs(width), std::abs(height));
  return placement == LinePlacement::Centred ? side : side / 2;
}

Frame::Frame(const ViewMapping& mapping, const ShapePlace& place, const ShapeStyle& style, bool slanted)
    : mapping_(mapping),
      oval_(place.kind == ObjectKindCode::Oval),
      slanted_(slanted),
      placement_(style.linePlacement),
      lineKind_(lineKindOf(style.lineKind)) {
  if (style.lineWidth > 0) {
    thickness_ = Point{std::max(1, mapping.lengthX(style.lineWidth)), std::max(1, mapping.lengthY(style.lineWidth))};
  }
  const Rect& r = place.rect;
  const PointF topLeft = mapping.exact(Point{r.left, r.top}), bottomRight = mapping.exact(Point{r.right, r.bottom});
  const RectF exact(topLeft.x, topLeft.y, bottomRight.x, bottomRight.y);
  placeLine(normalized(slanted ? exact : RectF(mapping.deviceRect(r))),
            style.lineWidth > 0 && style.lineWidth >= fillingWidth(r, placement_));
  shapeCorners(style);
}

void Frame::placeLine(RectF rect, bool fills) {
  if (placement_ == LinePlacement::Outside) {
    outer_ = grown(rect, thickness_);
    return;
  }
  const bool centred = placement_ == LinePlacement::Centred;
  const double room = std::min(rect.width() / thickness_.x, rect.height() / thickness_.y) / (centred ? 1 : 2);
  if (thickness_.x > 0 && (fills || room < 1)) thickness_ = {thickness_.x * room, thickness_.y * room};
  const PointF half{thickness_.x / 2, thickness_.y / 2};
  // Of an odd number of pixels one more lies inside.
  outer_ = !centred ? rect : grown(rect, slanted_ ? half : PointF(std::floor(half.x), std::floor(half.y)));
}

void Frame::shapeCorners(const ShapeStyle& style) {
  const double width = outer_.width() - 2 * thickness_.x, height = outer_.height() - 2 * thickness_.y;
  for (int i = 0; i < 4; ++i) {
    const CornerRecord& corner = style.corners[i];
    if (oval_) {
      const bool square = corner.cornerKind == CornerKind::Square;
      corners_[i] = {square ? CornerKind::Round : corner.cornerKind, width / 2, height / 2};
    } else if (corner.cornerKind != CornerKind::Square && mapping_.lengthX(corner.radiusX) > 0) {
      corners_[i] = {corner.cornerKind, double(mapping_.lengthX(corner.radiusX)),
                     double(std::max(1, mapping_.lengthY(corner.radiusX)))};
    }
  }
  if (oval_) return;
  FitCornerRadii(corners_, width, height);
  if (slanted_) return;
  for (BoxCorner& corner : corners_)
    corner.radiusX = std::floor(corner.radiusX), corner.radiusY = std::floor(corner.radiusY);
}

Frame::Outline Frame::outline(PointF inset) const {
  const auto curve = [&](int corner, double x, double y) {
    return BuildCornerCurve(corner, corners_[corner], {x, y}, thickness_, inset);
  };
  return {curve(0, outer_.left, outer_.top), curve(1, outer_.right, outer_.top), curve(2, outer_.right, outer_.bottom),
          curve(3, outer_.left, outer_.bottom)};
}

DashLengths Frame::dashes(bool across) const {
  return dashesOf(lineKind_, across ? mapping_.scaleX() : mapping_.scaleY());
}

// Between two outlines.
void Frame::addRing(Path& path, PointF from, PointF to) const {
  const Outline outer = outline(from), inner = outline(to);
  path.moveTo(outer[0].start());
  for (const CornerCurve& curve : outer) curve.append(path);
  path.close();
  path.moveTo(inner[3].end());
  for (int i = 3; i >= 0; --i) inner[i].appendReversed(path);
  path.close();
}

// Corners are whole, the sides between them get the dashes.
void Frame::addBoxDashes(Path& path) const {
  const Outline outer = outline({}), inner = outline(thickness_);
  // Where a side leaves or reaches a corner, square to both outlines.
  const auto sideStart = [&](int i) {
    return i % 2 ? PointF(outer[i].end().x, inner[i].end().y) : PointF(inner[i].end().x, outer[i].end().y);
  };
  const auto sideEnd = [&](int i) {
    return i % 2 ? PointF(inner[i].start().x, outer[i].start().y) : PointF(outer[i].start().x, inner[i].start().y);
  };
  for (int i = 0; i < 4; ++i) {
    path.moveTo(sideEnd(i));
    outer[i].append(path);
    path.lineTo(sideStart(i));
    inner[i].appendReversed(path);
    path.close();
    PointF start = sideStart(i), end = sideEnd((i + 1) % 4);
    const bool across = i % 2 == 0;
    if (!slanted_) {  // straight dashes take whole pixels and reach a little into the corner
      const bool back = i >= 2;
      const auto whole = [](double at, bool up) { return up ? std::ceil(at) : std::floor(at); };
      start = {whole(start.x, back), whole(start.y, back)};
      end = {whole(end.x, !back), whole(end.y, !back)};
    }
    addStrip(path, start, end, 0, across ? thickness_.y : thickness_.x, dashes(across));
  }
}

// An oval has no sides: its dashes go round, all alike.
void Frame::addOvalDashes(Path& path) const {
  const PointF centre{(outer_.left + outer_.right) / 2, (outer_.top + outer_.bottom) / 2};
  const PointF radii{outer_.width() / 2, outer_.height() / 2};
  // As many as keep the straight pieces within a twentieth of a pixel of the curve.
  const int steps = std::clamp(int(10 * std::sqrt(std::max(radii.x, radii.y))), 32, 2000);
  const auto place = [&](double step, double inset) {
    const double angle = step * 2 * std::numbers::pi / steps;
    return PointF(centre.x + (radii.x - inset * thickness_.x) * std::sin(angle),
                  centre.y - (radii.y - inset * thickness_.y) * std::cos(angle));
  };
  std::vector<double> way(std::size_t(steps) + 1);  // along the middle of the line
  for (int i = 1; i <= steps; ++i) {
    const PointF a = place(i - 1, 0.5), b = place(i, 0.5);
    way[i] = way[i - 1] + std::hypot(b.x - a.x, b.y - a.y);
  }
  const auto stepAt = [&](double length) {
    const int after = int(std::clamp<std::ptrdiff_t>(std::ranges::upper_bound(way, length) - way.begin(), 1, steps));
    return after - 1 + std::min(1.0, (length - way[after - 1]) / (way[after] - way[after - 1]));
  };
  const DashLengths lengths = dashes(true);
  const double dashesThatFit = std::round(way.back() / lengths.scale / (lengths.dash + lengths.gap));
  if (dashesThatFit > MostDashes) return addRing(path, {}, thickness_);
  const int count = std::max(1, int(dashesThatFit));
  const double period = way.back() / count, dash = period * lengths.dash / (lengths.dash + lengths.gap);
  for (int i = 0; i < count; ++i) {
    const double start = stepAt(i * period), end = stepAt(i * period + dash);
    Polygon outer{place(start, 0)}, inner{place(start, 1)};
    for (int step = int(start) + 1; step < end; ++step) {
      outer.push_back(place(step, 0));
      inner.push_back(place(step, 1));
    }
    outer.push_back(place(end, 0));
    inner.push_back(place(end, 1));
    outer.insert(outer.end(), inner.rbegin(), inner.rend());
    path.addPolygon(outer);
  }
}

void Frame::addLine(Path& path) const {
  if (lineKind_.form == LineForm::Double && std::min(thickness_.x, thickness_.y) >= 3) {
    const DoubleLine x = SplitDoubleLine(lineKind_, int(thickness_.x)),
                     y = SplitDoubleLine(lineKind_, int(thickness_.y));
    addRing(path, {}, Point{x.outer, y.outer});
    addRing(path, {thickness_.x - x.inner, thickness_.y - y.inner}, thickness_);
  } else if (lineKind_.form == LineForm::Dashed) {
    oval_ ? addOvalDashes(path) : addBoxDashes(path);
  } else {
    addRing(path, {}, thickness_);
  }
}

ShapeAreas Frame::flat() const {
  const double width = std::max(1.0, outer_.width()), height = std::max(1.0, outer_.height());
  ShapeAreas areas;
  areas.flat = true;
  if (width >= height) {
    addStrip(areas.line, {outer_.left, outer_.top}, {outer_.left + width, outer_.top}, 0, height, dashes(true));
  } else {
    addStrip(areas.line, {outer_.left, outer_.top}, {outer_.left, outer_.top + height}, -width, 0, dashes(false));
  }
  return areas;
}

ShapeAreas Frame::areas() const {
  if (std::min(outer_.width(), outer_.height()) <= 2) return flat();
  ShapeAreas areas;
  if (thickness_.x > 0) addLine(areas.line);
  const Outline inner = outline(thickness_);
  areas.interior.moveTo(inner[0].start());
  for (const CornerCurve& curve : inner) curve.append(areas.interior);
  areas.interior.close();
  return areas;
}

// Counter-clockwise by quarters: what was the top right corner becomes the top left one.
static void turnByQuarters(ShapePlace& place, ShapeStyle& style) {
  Corners corners = RectToPolygon(place.rect);
  RotatePoints(corners, place.centre, style.rotation);
  place.rect = cornerBounds(corners);
  std::ranges::rotate(style.corners, style.corners.begin() + WrapAngle(style.rotation) / 9000);
}

ShapeAreas shapeAreas(const ViewMapping& mapping, const ShapePlace& place, const ShapeStyle& style) {
  if (style.rotation % 9000 == 0) {
    ShapePlace turned = place;
    ShapeStyle turnedStyle = style;
    turnByQuarters(turned, turnedStyle);
    return Frame(mapping, turned, turnedStyle, false).areas();
  }
  ShapeAreas areas = Frame(mapping, place, style, true).areas();
  const PointF centre = mapping.exact(place.centre);
  const double aspect = mapping.scaleX() / mapping.scaleY();  // pixels need not be square
  const Matrix turn = Matrix::translation(-centre.x, -centre.y)
                          .then(Matrix::scaling(1, aspect))
                          .then(Matrix::rotation(style.rotation / 100.0))
                          .then(Matrix::scaling(1, 1 / aspect))
                          .then(Matrix::translation(centre.x, centre.y));
  areas.line = mapped(areas.line, turn);
  areas.interior = mapped(areas.interior, turn);
  return areas;
}

}  // namespace fv
