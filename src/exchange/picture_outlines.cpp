#include "exchange/picture_outlines.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "drawing/picture_cache.h"
#include "exchange/picture_files.h"
#include "exchange/picture_previews.h"
#include "model/object_geometry.h"
#include "model/picture_entries.h"
#include "platform/graphics/image_operations.h"

namespace fv {

namespace {

// Where the motif begins and ends in a row of the picture.
struct Band {
  double y = 0;
  double left = 0, right = 0;
};

using Side = double Band::*;

}  // namespace

static bool isPaper(std::uint32_t pixel) {
  static constexpr std::uint32_t LeastWhite = 246;
  return (pixel >> 16 & 255) >= LeastWhite && (pixel >> 8 & 255) >= LeastWhite && (pixel & 255) >= LeastWhite;
}

static std::optional<std::pair<int, int>> motifIn(const std::uint32_t* pixels, int from, int to) {
  while (from < to && isPaper(pixels[from])) ++from;
  while (to > from && isPaper(pixels[to - 1])) --to;
  return from < to ? std::optional(std::pair(from, to)) : std::nullopt;
}

// Rows without a motif are left out, so the outline bridges them straight.
static std::vector<Band> bandsOf(const Image& image, const ObjectRects& rects) {
  const double perX = double(rects.full.width()) / image.width(), perY = double(rects.full.height()) / image.height();
  const auto column = [&](int x) {
    return std::clamp(int(std::lround((x - rects.full.left) / perX)), 0, image.width());
  };
  const int from = column(rects.visible.left), to = column(rects.visible.right);
  std::vector<Band> bands;
  for (int row = 0; row < image.height(); ++row) {
    const double top = rects.full.top + row * perY;
    if (top + perY / 2 < rects.visible.top || top + perY / 2 > rects.visible.bottom) continue;
    const auto motif = motifIn(image.pixels(row), from, to);
    if (!motif) continue;
    const double left = rects.full.left + motif->first * perX, right = rects.full.left + motif->second * perX;
    if (bands.empty()) bands.push_back({top, left, right});
    bands.push_back({top + perY, left, right});
  }
  return bands;
}

// Keeps the points of one side that lie further than the tolerance from the line between their neighbours.
static void thinOut(const std::vector<Band>& bands, Side side, double tolerance, std::size_t first, std::size_t last,
                    std::vector<Point>& points) {
  const Band &a = bands[first], &b = bands[last];
  const double dx = b.*side - a.*side, dy = b.y - a.y, length = std::hypot(dx, dy);
  double furthest = tolerance;
  std::size_t between = first;
  for (std::size_t i = first + 1; i < last; ++i) {
    const double distance = std::abs((bands[i].*side - a.*side) * dy - (bands[i].y - a.y) * dx) / length;
    if (distance > furthest) furthest = distance, between = i;
  }
  if (between == first) {
    points.push_back({int(std::lround(b.*side)), int(std::lround(b.y))});
    return;
  }
  thinOut(bands, side, tolerance, first, between, points);
  thinOut(bands, side, tolerance, between, last, points);
}

static std::vector<Point> sideOf(const std::vector<Band>& bands, Side side, double tolerance) {
  std::vector<Point> points{{int(std::lround(bands[0].*side)), int(std::lround(bands[0].y))}};
  thinOut(bands, side, tolerance, 0, bands.size() - 1, points);
  return points;
}

std::vector<Point> outlineOfMotif(const PageObject& picture) {
  static constexpr int MostRows = 400, MostColumns = 2000;
  const auto source = readPictureSource(GetPictureWorkingFile(picture, PictureUse::Screen));
  const ObjectRects rects = objectRects(picture);
  if (!source || rects.full.width() < 1 || rects.full.height() < 1) return {};
  const int rows = std::min(MostRows, rects.full.height());
  const int columns =
      int(std::clamp<std::int64_t>(std::int64_t(rects.full.width()) * rows / rects.full.height(), 1, MostColumns));
  const Image image = flipped(pictureOnWhite(*source, {columns, rows}), GetOleAttrA(&picture), GetOleAttrB(&picture));
  const std::vector<Band> bands = bandsOf(image, rects);
  if (bands.size() < 2) return {};

  std::vector<Point> outline;
  double tolerance = double(rects.full.height()) / rows / 2;
  do {
    outline = sideOf(bands, &Band::right, tolerance);
    const std::vector<Point> left = sideOf(bands, &Band::left, tolerance);
    outline.insert(outline.end(), left.rbegin(), left.rend());
    tolerance *= 1.5;
  } while (outline.size() > OutlineData::MaxPoints);
  return outline;
}

}  // namespace fv
