#include "exchange/pictures/picture_outlines.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "drawing/pictures/picture_cache.h"
#include "exchange/pictures/picture_files.h"
#include "exchange/pictures/picture_previews.h"
#include "model/objects/object_geometry.h"
#include "model/picture_entries.h"
#include "platform/graphics/pixels/image_operations.h"

namespace fv {

namespace {

// What a picture shows, row by row.
struct Motif {
  struct Span {
    double left = 0, right = 0;
  };
  std::vector<std::optional<Span>> rows;  // none: the outline bridges it straight
  double top = 0, rowHeight = 1;
};

// The outline at one height.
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

static Motif motifOf(const Image& image, const ObjectRects& rects) {
  const double perX = double(rects.full.width()) / image.width(), perY = double(rects.full.height()) / image.height();
  const auto column = [&](int x) {
    return std::clamp(int(std::lround((x - rects.full.left) / perX)), 0, image.width());
  };
  const int from = column(rects.visible.left), to = column(rects.visible.right);
  Motif motif{.rows = {}, .top = double(rects.full.top), .rowHeight = perY};
  for (int row = 0; row < image.height(); ++row) {
    const double middle = rects.full.top + (row + 0.5) * perY;
    const bool isShown = middle >= rects.visible.top && middle <= rects.visible.bottom;
    const auto shown = isShown ? motifIn(image.pixels(row), from, to) : std::nullopt;
    if (!shown && motif.rows.empty()) {
      motif.top += perY;
    } else {
      motif.rows.push_back(shown ? std::optional(Motif::Span{rects.full.left + shown->first * perX,
                                                             rects.full.left + shown->second * perX})
                                 : std::nullopt);
    }
  }
  while (!motif.rows.empty() && !motif.rows.back()) motif.rows.pop_back();
  return motif;
}

// Each row becomes as wide as the widest that is so near; for text inside, with negative room, as the narrowest.
static Motif withRoom(const Motif& motif, const Standoffs& room) {
  const auto rowsIn = [&](int length) { return int(std::lround(length / motif.rowHeight)); };
  const int above = rowsIn(room.top), below = rowsIn(room.bottom), last = int(motif.rows.size()) - 1;
  Motif wider{.rows = {}, .top = motif.top - above * motif.rowHeight, .rowHeight = motif.rowHeight};
  for (int row = -above; row <= last + below; ++row) {
    const auto [first, end] = std::minmax({row - below, row + above});
    std::optional<Motif::Span> widest;
    for (int near = std::max(0, first); near <= std::min(last, end); ++near) {
      const std::optional<Motif::Span>& span = motif.rows[std::size_t(near)];
      if (!span) continue;
      if (!widest) widest = span;
      widest->left = room.left < 0 ? std::max(widest->left, span->left) : std::min(widest->left, span->left);
      widest->right = room.right < 0 ? std::min(widest->right, span->right) : std::max(widest->right, span->right);
    }
    if (widest) widest = Motif::Span{widest->left - room.left, widest->right + room.right};
    wider.rows.push_back(widest && widest->left < widest->right ? widest : std::nullopt);
  }
  return wider;
}

static std::vector<Band> bandsOf(const Motif& motif) {
  std::vector<Band> bands;
  for (std::size_t row = 0; row < motif.rows.size(); ++row) {
    const std::optional<Motif::Span>& span = motif.rows[row];
    if (!span) continue;
    const double top = motif.top + double(row) * motif.rowHeight;
    if (bands.empty()) bands.push_back({top, span->left, span->right});
    bands.push_back({top + motif.rowHeight, span->left, span->right});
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

std::vector<Point> outlineOfMotif(const PageObject& picture, const Standoffs& room) {
  static constexpr int MostRows = 400, MostColumns = 2000;
  const auto source = readPictureSource(GetPictureWorkingFile(picture, PictureUse::Screen));
  const ObjectRects rects = objectRects(picture);
  if (!source || rects.full.width() < 1 || rects.full.height() < 1) return {};
  const int rows = std::min(MostRows, rects.full.height());
  const int columns =
      int(std::clamp<std::int64_t>(std::int64_t(rects.full.width()) * rows / rects.full.height(), 1, MostColumns));
  const Image image =
      flipped(pictureOnWhite(*source, {columns, rows}), isFlippedAcross(&picture), isFlippedDown(&picture));
  const std::vector<Band> bands = bandsOf(withRoom(motifOf(image, rects), room));
  if (bands.size() < 2) return {};

  std::vector<Point> outline;
  double tolerance = 1.5 * rects.full.height() / rows;  // slanting edges are made of steps
  do {
    outline = sideOf(bands, &Band::right, tolerance);
    const std::vector<Point> left = sideOf(bands, &Band::left, tolerance);
    outline.insert(outline.end(), left.rbegin(), left.rend());
    tolerance *= 1.5;
  } while (outline.size() > OutlineData::MaxPoints);
  return outline;
}

}  // namespace fv
