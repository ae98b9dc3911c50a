#include "platform/graphics/paper/page_document.h"

#include <cmath>

namespace fv {

PageFormat turnedOver(PageFormat format) {
  const RectF m = format.margins;
  format.margins = {m.right, m.bottom, m.left, m.top};
  format.upsideDown = !format.upsideDown;
  return format;
}

DeviceFacts factsOf(const PageFormat& format) {
  const double scale = format.dotsPerInch / 72;
  const auto dots = [&](double points) { return int(std::lround(points * scale)); };
  const RectF& m = format.margins;
  const int left = dots(m.left), top = dots(m.top), width = dots(format.width), height = dots(format.height);
  return {{width - left - dots(m.right), height - top - dots(m.bottom)},
          {-left, -top, width - left, height - top},
          format.dotsPerInch,
          format.dotsPerInch,
          format.color,
          false};
}

}  // namespace fv
