#include "platform/graphics/pixels/pen_strokes.h"

#include <cmath>

#include "platform/graphics/pixels/qt_paths.h"

namespace fv {

Path penCentre(const Path& outline, const Pen& pen) {
  const double width = penWidth(pen);
  if (std::fmod(width, 2) != 1) return outline;
  Path result = outline;
  for (PointF& p : result.points) p = {p.x + 0.5, p.y + 0.5};

  // An open line starts and ends half a pixel earlier, so that it covers its first pixel and leaves out its last.
  const auto finishContour = [&](std::size_t first, std::size_t end) {
    const std::span<const PointF> line = std::span(outline.points).subspan(first, end - first);
    const auto next = std::find_if(line.begin(), line.end(), [&](PointF p) { return !(p == line.front()); });
    if (next == line.end()) return;
    const auto before = std::find_if(line.rbegin(), line.rend(), [&](PointF p) { return !(p == line.back()); });
    const auto pull = [](PointF& at, PointF from, PointF to) {
      const double length = 2 * std::hypot(to.x - from.x, to.y - from.y);
      at = {at.x - (to.x - from.x) / length, at.y - (to.y - from.y) / length};
    };
    pull(result.points[first], line.front(), *next);
    pull(result.points[end - 1], *before, line.back());
  };
  constexpr std::size_t PointsOf[] = {1, 1, 2, 3, 0};
  std::size_t first = 0, point = 0;
  for (const Path::Step step : outline.steps) {
    if (step == Path::Step::Move && point > first) finishContour(first, point);
    if (step == Path::Step::Move || step == Path::Step::Close) first = point;
    point += PointsOf[std::size_t(step)];
  }
  if (point > first) finishContour(first, point);
  return result;
}

std::vector<double> penDashes(const Pen& pen, double dotsPerInch) {
  const double unit = std::max(penWidth(pen), std::round(3 * dotsPerInch / 96));
  switch (pen.style) {
    case PenStyle::Dotted:
      return {unit, unit};
    case PenStyle::Dashed:
      return {3 * unit, unit};
    case PenStyle::DashDotted:
      return {3 * unit, unit, unit, unit};
    case PenStyle::DashDoubleDotted:
      return {3 * unit, unit, unit, unit, unit, unit};
    case PenStyle::None:
    case PenStyle::Solid:
      break;
  }
  return {};
}

QPen qtPen(const Pen& pen, double dotsPerInch) {
  QPen line(Qt::black, penWidth(pen));
  line.setCapStyle(pen.end == PenEnd::Flat ? Qt::FlatCap : pen.end == PenEnd::Square ? Qt::SquareCap : Qt::RoundCap);
  line.setJoinStyle(pen.join == PenJoin::Miter   ? Qt::SvgMiterJoin
                    : pen.join == PenJoin::Bevel ? Qt::BevelJoin
                                                 : Qt::RoundJoin);
  line.setMiterLimit(10);
  QList<qreal> dashes;  // in widths of the line
  for (const double length : penDashes(pen, dotsPerInch)) dashes.push_back(length / line.widthF());
  if (!dashes.empty()) line.setDashPattern(dashes);
  return line;
}

Path penArea(const Path& outline, const Pen& pen, double dotsPerInch) {
  const double width = penWidth(pen);
  const Path centre = penCentre(outline, pen);
  if (pen.style == PenStyle::Solid && pen.end == PenEnd::Flat && centre.points.size() == 2 &&
      centre.steps.back() == Path::Step::Line) {
    const PointF a = centre.points[0], b = centre.points[1];
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    if (length == 0) return {};
    const double dx = (b.y - a.y) / length * width / 2, dy = -(b.x - a.x) / length * width / 2;
    Path band;
    band.addPolygon({{a.x + dx, a.y + dy}, {b.x + dx, b.y + dy}, {b.x - dx, b.y - dy}, {a.x - dx, a.y - dy}});
    return band;
  }
  const QPainterPathStroker stroker(qtPen(pen, dotsPerInch));
  return fromQt(stroker.createStroke(toQt(centre, FillRule::Winding)));
}

}  // namespace fv
