/*
 * Works out which area a flood fill record covers, as a path in the metafile's own coordinates. A
 * FloodFiller keeps a picture that its player draws into, and fill searches that picture from the
 * record's starting point, run by run. The area found is also painted into the picture, so that
 * later fills meet it.
 */
#include "platform/graphics/metafiles/metafile_flood_fill.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/graphics/image_surface.h"

namespace fv {

std::optional<FloodFill> floodFillOf(const Metafile& metafile, const MetafileRecord& record) {
  FloodFill fill;
  if (metafile.kind == MetafileKind::Enhanced) {
    if (Emr(record.type) != Emr::ExtFloodFill) return std::nullopt;
    ByteReader in(record.bytes, 8);
    fill.at.x = in.i32(), fill.at.y = in.i32();
    fill.color = Color::fromValue(in.u32());
    // Mode 0 names the color of the border; other values name the color of the area to replace.
    fill.upToColor = in.u32() == 0;
    return fill;
  }
  const bool extended = Wmf(record.type) == Wmf::ExtFloodFill;
  if (!extended && Wmf(record.type) != Wmf::FloodFill) return std::nullopt;
  ByteReader in(record.bytes, 6);
  if (extended) fill.upToColor = in.u16() == 0;
  fill.color = Color::fromValue(in.u32());
  // Plain metafiles store y before x.
  fill.at.y = in.i16(), fill.at.x = in.i16();
  return fill;
}

bool hasFloodFills(const Metafile& metafile) {
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = metafile.next(position)) {
    if (floodFillOf(metafile, *record)) return true;
  }
  return false;
}

static constexpr int MostWholePictures = 30;  // that all fills together may cover

static Image pictureFor(const RectF& target) {
  constexpr double Longest = 1500;  // pixels
  const double width = std::abs(target.width()), height = std::abs(target.height());
  // The longer side becomes 1500 pixels: 300 by 200 gives a scale of 5 and 1500 by 1000. The 1
  // keeps an empty target from dividing by 0.
  const double scale = Longest / std::max({width, height, 1.});
  Image image(std::max(1, int(width * scale)), std::max(1, int(height * scale)), 32);
  image.fill(White);
  return image;
}

FloodFiller::FloodFiller(const Metafile& metafile, const RectF& target)
    : image_(pictureFor(target)),
      surface_(makeImageSurface(image_)),
      player_(*surface_, metafile, RectF(0, 0, image_.width(), image_.height())),
      pixelsLeft_(std::int64_t(image_.width()) * image_.height() * MostWholePictures) {}

Path FloodFiller::fill(const FloodFill& fill) {
  // The allowance is shared by all fills of this object. It is tested just here, so a fill once
  // begun is finished.
  if (pixelsLeft_ <= 0) return {};
  // The edge of a line is a mixture with what lies beside it.
  constexpr int Like = 160;
  const auto isColor = [&](Point p, int distance) {
    const std::uint32_t pixel = std::as_const(image_).pixels(p.y)[p.x];  // nothing shows through
    const auto isNear = [&](int shift, int channel) {
      return std::abs(int(pixel >> shift & 255) - channel) <= distance;
    };
    return isNear(16, fill.color.red) && isNear(8, fill.color.green) && isNear(0, fill.color.blue);
  };
  // A border is recognised generously, within 160 on each channel, and an area's color within 95.
  // Between black and white both therefore part the greys near 160: with a black border, grey 150
  // stops the fill and grey 170 is taken.
  const auto takes = [&](Point p) { return fill.upToColor ? !isColor(p, Like) : isColor(p, 255 - Like); };
  const auto inside = [&](Point p) { return p.x >= 0 && p.y >= 0 && p.x < image_.width() && p.y < image_.height(); };

  const PointF start = player_.mapping().map(fill.at);
  std::vector<Point> waiting{{int(std::floor(start.x)), int(std::floor(start.y))}};
  std::vector<bool> seen(std::size_t(image_.width()) * std::size_t(image_.height()));
  const auto isNew = [&](Point p) {
    // The bounds are tested first, as the other two tests index by the point.
    return inside(p) && !seen[std::size_t(p.y) * std::size_t(image_.width()) + std::size_t(p.x)] && takes(p);
  };
  const Matrix toRecords = player_.mapping().inverted();
  Path area;
  while (!waiting.empty()) {
    const Point p = waiting.back();
    waiting.pop_back();
    // A pixel can be waiting more than once, or have been taken by another run since.
    if (!isNew(p)) continue;
    int left = p.x, right = p.x + 1;
    while (isNew({left - 1, p.y})) --left;
    while (isNew({right, p.y})) ++right;
    pixelsLeft_ -= right - left;
    for (int x = left; x < right; ++x) {
      seen[std::size_t(p.y) * std::size_t(image_.width()) + std::size_t(x)] = true;
      for (const int y : {p.y - 1, p.y + 1}) {
        // One entry for each stretch in the next row is enough, as the run grows both ways from
        // it. So a pixel waits only if it is the first above or below this run, or its left
        // neighbour can't be taken.
        if (isNew({x, y}) && (x == left || !isNew({x - 1, y}))) waiting.push_back({x, y});
      }
    }
    // Half a pixel under the lines around it, so that no gap shows.
    const RectF run(left - 0.5, p.y - 0.5, right + 0.5, p.y + 1.5);
    // The corners are mapped one by one, since the mapping back may turn the run.
    area.addPolygon({toRecords.map({run.left, run.top}), toRecords.map({run.right, run.top}),
                     toRecords.map({run.right, run.bottom}), toRecords.map({run.left, run.bottom})});
  }
  player_.fillRegion(area);
  return area;
}

}  // namespace fv
