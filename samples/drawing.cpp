/*
 * Gives the drawn samples their tools: mixed colors, paths from text or points, filling and
 * stroking, and the frame that records a drawing into a metafile. Drawing code works in points,
 * while writeDrawing sets a mapping to 300 dots per inch before it calls that code. Placed puts
 * further mappings on top, and stroke reads the current one to find the width of its line.
 */
#include "drawing.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <iterator>

#include "platform/files/files.h"
#include "platform/graphics/metafiles/metafile_recorder.h"

namespace fv::samples {

Color mixed(Color from, Color to, double part) {
  // The bytes are widened to int before they are subtracted, so going down works too: from 200 to
  // 100 at 0.25 gives 175. A part outside 0 to 1 could leave the range of a byte.
  const auto mix = [part](std::uint8_t a, std::uint8_t b) { return std::uint8_t(std::lround(a + (b - a) * part)); };
  return {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue)};
}

Path outline(std::string_view data) {
  Path path;
  char step = 0;
  const char *at = data.data(), *const end = at + data.size();
  const auto skip = [&] {
    while (at < end && (*at == ' ' || *at == ',')) ++at;
  };
  const auto point = [&] {
    double place[2] = {};
    for (double& value : place) {
      skip();
      // A number ends where the next character no longer fits, so "-8-9" is read as two numbers
      // without a space.
      at = std::from_chars(at, end, value).ptr;
    }
    return PointF{place[0], place[1]};
  };
  for (skip(); at < end; skip()) {
    // The letter stays in force until another comes, so further points after a C make further
    // curves.
    if (*at >= 'A' && *at <= 'Z') step = *at++;
    if (step == 'Z') {
      path.close();
      continue;
    }
    const PointF first = point();
    if (step == 'M') path.moveTo(first);
    if (step == 'L') path.lineTo(first);
    if (step == 'Q') path.quadTo(first, point());
    if (step != 'C') continue;
    // The points are read in statements of their own because C++ does not fix the order in which
    // arguments are evaluated. Only the last may be read within the call.
    const PointF second = point();
    path.cubicTo(first, second, point());
  }
  return path;
}

Path smoothLine(const Polygon& points) {
  Path path;
  // Beyond either end the end point is repeated, so the first and last piece need no case of their
  // own.
  const auto at = [&](std::ptrdiff_t i) {
    return points[std::size_t(std::clamp<std::ptrdiff_t>(i, 0, std::ssize(points) - 1))];
  };
  for (std::ptrdiff_t i = 0; i < std::ssize(points); ++i) {
    const PointF before = at(i - 2), from = at(i - 1), to = at(i), behind = at(i + 1);
    if (i == 0) {
      path.moveTo(to);
    } else {
      // At each point the curve runs parallel to the line between its two neighbors, which makes
      // the pieces join smoothly. For 0,0, then 6,0, then 12,6 the first piece has its control
      // points at 1,0 and 4,-1.
      path.cubicTo({from.x + (to.x - before.x) / 6, from.y + (to.y - before.y) / 6},
                   {to.x - (behind.x - from.x) / 6, to.y - (behind.y - from.y) / 6}, to);
    }
  }
  return path;
}

Path disc(PointF center, double radiusX, double radiusY) {
  Path path;
  path.addEllipse({center.x - radiusX, center.y - radiusY, center.x + radiusX, center.y + radiusY});
  return path;
}

Path box(const RectF& rect, double radius) {
  Path path;
  path.addRoundRect(rect, radius, radius);
  return path;
}

void fill(Surface& surface, const Path& path, Color color) {
  surface.path(path, Pen::none(), Brush::solid(color), FillRule::Winding);
}

void stroke(Surface& surface, const Path& path, Color color, double width) {
  // The pen does not follow the mapping, so the width is scaled here: 1.8 points become 7.5 dots
  // at 300 per inch. The root of the determinant is the mean scale when the two directions differ,
  // and the absolute value allows for mirroring.
  const double scale = std::sqrt(std::abs(surface.mapping().determinant()));
  surface.path(path, {.color = color, .width = width * scale, .end = PenEnd::Round, .join = PenJoin::Round},
               Brush::none());
}

bool writeDrawing(const std::string& path, MetafileKind kind, double widthInPoints, double heightInPoints,
                  const Drawer& draw) {
  static constexpr double DotsPerInch = 300, Scale = DotsPerInch / 72;
  // A picture of 480 by 120 points becomes 2000 by 500 dots.
  MetafileRecorder recorder(kind, {int(std::lround(widthInPoints * Scale)), int(std::lround(heightInPoints * Scale))},
                            DotsPerInch);
  recorder.setMapping(Matrix::scaling(Scale, Scale));
  draw(recorder);
  if (replaceWholeFile(path, writeMetafile(recorder.finish())) == FileError::None) return true;
  std::fprintf(stderr, "%s cannot be written\n", path.c_str());
  return false;
}

}  // namespace fv::samples
