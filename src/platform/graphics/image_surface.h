// Draws into a picture of 32 bits, smooth where a shape is round or slanted, or of 1 bit, where a pixel is set when its
// centre lies inside.
#pragma once

#include <functional>
#include <memory>

#include "platform/graphics/surface.h"

namespace fv {

// The picture must live as long as the surface; it may be replaced by one of another size between two calls.
struct ImageSurfaceOptions {
  double dotsPerInch = 96;
  std::function<void(const Rect&)> touched;  // told after each call which pixels may have changed
};

std::unique_ptr<Surface> makeImageSurface(Image& image, ImageSurfaceOptions options = {});

}  // namespace fv
