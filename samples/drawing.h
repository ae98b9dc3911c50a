// What the drawn samples are drawn with.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/surface.h"

namespace fv::samples {

constexpr Color rgb(std::uint32_t value) {
  return {std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value)};
}
Color mixed(Color from, Color to, double part);  // 0: from, 1: to

// As drawing programs write outlines: "M10 4C12 4 14 6 14 8L2 8Z", with "Q" for the simpler curves. Capitals only.
Path outline(std::string_view data);
// An open line through all points, without corners.
Path smoothLine(const Polygon& points);

Path disc(PointF center, double radiusX, double radiusY);
Path box(const RectF& rect, double radius = 0);

void fill(Surface& surface, const Path& path, Color color);
// In the units of the mapping, with round ends.
void stroke(Surface& surface, const Path& path, Color color, double width);

// Until it ends, drawing begins at another place and may be larger or mirrored.
class Placed {
 public:
  Placed(Surface& surface, PointF origin, double scaleX = 1, double scaleY = 1)
      : surface_(surface), level_(surface.save()) {
    surface.setMapping(Matrix{scaleX, 0, 0, scaleY, origin.x, origin.y}.then(surface.mapping()));
  }
  ~Placed() { surface_.restore(level_); }
  Placed(const Placed&) = delete;
  Placed& operator=(const Placed&) = delete;

 private:
  Surface& surface_;
  int level_;
};

// Points are 1/72 inch. False, with a line on the error output, when the file cannot be written.
using Drawer = std::function<void(Surface& surface)>;
bool writeDrawing(const std::string& path, MetafileKind kind, double widthInPoints, double heightInPoints,
                  const Drawer& draw);

}  // namespace fv::samples
