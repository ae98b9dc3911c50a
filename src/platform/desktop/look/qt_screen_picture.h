// A picture with as many pixels as its screen has, into which the program draws in those of 96 to an inch.
#pragma once

#include <QImage>
#include <functional>

#include "platform/graphics/image.h"
#include "platform/graphics/scaled_surface.h"

namespace fv {

struct ScreenPicture {
  ScreenPicture() = default;
  ScreenPicture(const ScreenPicture&) = delete;
  ScreenPicture& operator=(const ScreenPicture&) = delete;

  // At least one pixel large. Told of drawing: which of its pixels may have changed.
  void create(Size size, double scale, std::function<void(const Rect&)> touched = {});
  bool isNull() const { return pixels.isNull(); }
  // All pixels are new, the surface keeps its state. What was there before.
  Image resize(Size size);

  Image pixels;
  ScaledSurface surface;
  double scale = 1;
};

// As large for the toolkit's painters as it was drawn for a screen of that scale.
QImage viewOf(Image& picture, double scale);
QImage viewOf(const Image& picture, double scale);

}  // namespace fv
