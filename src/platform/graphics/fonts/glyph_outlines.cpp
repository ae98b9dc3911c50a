/*
 * Turns one glyph of a font file into a path in device pixels, with its advance and the
 * whole-pixel box around it. glyphOutline() loads the glyph in design units and lets FreeType walk
 * through its contours, calling the Tracer for each move, line and curve. The Tracer maps each
 * point with the scaled matrix and replaces cubic curves by quadratic arcs, since the path has no
 * cubic step. bounds() then measures the finished path, and its result is rounded outwards.
 */
#include "platform/graphics/fonts/glyph_outlines.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>

namespace fv {

namespace {

constexpr double CurveTolerance = 0.05;  // device pixels between a cubic curve and the arcs in its place

// Collects what FreeType reports, scaled to the device.
struct Tracer {
  Matrix matrix;
  Path path;
  PointF start;
  PointF last;

  PointF map(const FT_Vector* at) const { return matrix.map({double(at->x), double(at->y)}); }
  // FreeType draws the line back to the start, which closing does anyway.
  void closeContour() {
    // The first move of a glyph comes here too, before there is any contour to close.
    if (path.empty()) return;
    // Exact comparison works because the same design point always maps to the same numbers. Only a
    // line may go; an arc that ends at the start is part of the shape.
    if (path.steps.back() == Path::Step::Line && last == start) {
      path.steps.pop_back();
      path.points.pop_back();
    }
    path.close();
  }

  static int move(const FT_Vector* to, void* self) {
    Tracer& tracer = *static_cast<Tracer*>(self);
    // FreeType reports no end of a contour, so each move closes the one before, and glyphOutline()
    // closes the last.
    tracer.closeContour();
    tracer.path.moveTo(tracer.start = tracer.last = tracer.map(to));
    return 0;
  }
  static int line(const FT_Vector* to, void* self) {
    Tracer& tracer = *static_cast<Tracer*>(self);
    tracer.path.lineTo(tracer.last = tracer.map(to));
    return 0;
  }
  static int quad(const FT_Vector* control, const FT_Vector* to, void* self) {
    Tracer& tracer = *static_cast<Tracer*>(self);
    tracer.path.quadTo(tracer.map(control), tracer.last = tracer.map(to));
    return 0;
  }
  static int cubic(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* self) {
    Tracer& tracer = *static_cast<Tracer*>(self);
    tracer.addCubic(tracer.map(first), tracer.map(second), tracer.map(to));
    return 0;
  }

  // Arcs that meet the curve, with its directions, at even steps. Their distance falls with the third power of the
  // number of steps.
  void addCubic(PointF b, PointF c, PointF d) {
    const PointF a = last;
    // The curve's third difference. It is zero when the cubic is really a quadratic arc, and then
    // a single step is exact.
    const double bend = std::hypot(d.x - 3 * c.x + 3 * b.x - a.x, d.y - 3 * c.y + 3 * b.y - a.y);
    // A bend of 100 pixels gives 100 * 1.732 / 36 / 0.05 = 96.2, whose cube root 4.58 makes 5
    // steps. The limit of 16 bounds the path's size, at the cost of the tolerance for very large
    // bends.
    const int steps = std::clamp(int(std::ceil(std::cbrt(bend * std::sqrt(3.0) / 36 / CurveTolerance))), 1, 16);
    const auto along = [&](auto coordinate, double t) {
      const double u = 1 - t;
      return u * u * u * (a.*coordinate) + 3 * u * u * t * (b.*coordinate) + 3 * u * t * t * (c.*coordinate) +
             t * t * t * (d.*coordinate);
    };
    const auto slope = [&](auto coordinate, double t) {
      const double u = 1 - t;
      return 3 * (u * u * (b.*coordinate - a.*coordinate) + 2 * u * t * (c.*coordinate - b.*coordinate) +
                  t * t * (d.*coordinate - c.*coordinate));
    };
    for (int i = 1; i <= steps; ++i) {
      const double from = double(i - 1) / steps, to = double(i) / steps;
      const auto control = [&](auto coordinate) {
        // The middle of the two ends, moved by a quarter of the difference of their slopes over
        // one step. This is the mean of the control points that either end's slope asks for.
        return (along(coordinate, from) + along(coordinate, to)) / 2 +
               (slope(coordinate, from) - slope(coordinate, to)) / 4 / steps;
      };
      // The last arc ends on d itself, not on a computed value, so that rounding cannot keep
      // closeContour() from seeing the return to the start.
      last = i == steps ? d : PointF(along(&PointF::x, to), along(&PointF::y, to));
      path.quadTo({control(&PointF::x), control(&PointF::y)}, last);
    }
  }
};

// Farthest points of lines and arcs. An arc passes its turning point where the slope is nothing.
RectF bounds(const Path& path) {
  // Needs at least one point; glyphOutline() returns before this for an empty path.
  RectF box(path.points[0].x, path.points[0].y, path.points[0].x, path.points[0].y);
  const auto include = [&](PointF p) {
    box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
  };
  std::size_t next = 0;
  for (const Path::Step step : path.steps) {
    if (step == Path::Step::Close) continue;
    if (step == Path::Step::Quad) {
      const PointF a = path.points[next - 1], b = path.points[next], c = path.points[next + 1];
      for (const auto coordinate : {&PointF::x, &PointF::y}) {
        // With a = 0, b = 10 and c = 0, t is 10 / 20 = 0.5 and the arc reaches 5, not 10. A
        // divisor of zero gives infinity or no number, which the next test rejects as well.
        const double t = (a.*coordinate - b.*coordinate) / (a.*coordinate - 2 * b.*coordinate + c.*coordinate);
        if (!(t > 0 && t < 1)) continue;
        const auto at = [&](auto axis) {
          return (1 - t) * (1 - t) * a.*axis + 2 * (1 - t) * t * b.*axis + t * t * c.*axis;
        };
        include({at(&PointF::x), at(&PointF::y)});
      }
      // Skips the control point, which may lie outside the shape; the end point is included below.
      ++next;
    }
    include(path.points[next++]);
  }
  return box;
}

}  // namespace

std::optional<GlyphOutline> glyphOutline(const FontFace& face, char32_t character, double emPixels,
                                         const Matrix& matrix) {
  const FT_Face file = face.fontFile();
  if (!file || FT_Load_Glyph(file, face.glyph(character), FT_LOAD_NO_SCALE) != 0) return std::nullopt;
  // A glyph stored as a bitmap has no contours to trace.
  if (file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return std::nullopt;

  const double scale = emPixels / face.metrics().emHeight;
  Tracer tracer;
  // Design units go straight to pixels: 32 pixels for an em of 2048 is a scale of 1/64, so 1024
  // units become 16 pixels.
  tracer.matrix = {matrix.a * scale, matrix.b * scale, matrix.c * scale, matrix.d * scale, 0, 0};
  FT_Outline_Funcs report = {Tracer::move, Tracer::line, Tracer::quad, Tracer::cubic, 0, 0};
  if (FT_Outline_Decompose(&file->glyph->outline, &report, &tracer) != 0) return std::nullopt;
  // Has to come before face.advance(), together with the tracing, since FreeType may load into the
  // same glyph slot again there.
  tracer.closeContour();

  GlyphOutline outline;
  const double advance = face.advance(character) * emPixels;
  // The length of (a, b) is the stretch along the baseline: 1 for a pure turn, 2 when the matrix
  // doubles the letter.
  outline.advance = std::hypot(matrix.a, matrix.b) * advance;
  outline.path = std::move(tracer.path);
  if (outline.path.empty()) return outline;
  const RectF box = bounds(outline.path);
  // Within these limits even the difference of two edges, at most 2e9, fits an int.
  const auto whole = [](double v) { return int(std::clamp(v, -1e9, 1e9)); };
  // With y upwards, box.bottom holds the largest y and so the upper edge. A box from 0.3 to 7.2
  // across and -1.5 to 9.1 up gives the corner (0, 10) and the size 8 by 12.
  outline.corner = {whole(std::floor(box.left)), whole(std::ceil(box.bottom))};
  outline.size = {whole(std::ceil(box.right)) - outline.corner.x, outline.corner.y - whole(std::floor(box.top))};
  return outline;
}

}  // namespace fv
