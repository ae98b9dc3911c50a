/*
 * Holds an image in screen pixels with a drawing surface on it, and hands it to the toolkit as a
 * view that counts in device-independent pixels.
 */
#include "platform/desktop/look/qt_screen_picture.h"

#include "platform/graphics/image_surface.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

void ScreenPicture::create(Size size, double scaleOfScreen, std::function<void(const Rect&)> touched) {
  // Has to be set before resize(), which works out the pixel size from it.
  scale = scaleOfScreen;
  resize(size);
  surface.reset(makeImageSurface(pixels, {96 * scale, std::move(touched)}), scale);
}

Image ScreenPicture::resize(Size size) {
  const Rect all = scaled({0, 0, size.width, size.height}, scale);
  return std::exchange(pixels, Image(std::max(1, all.right), std::max(1, all.bottom), 32));
}

QImage viewOf(Image& picture, double scale) {
  QImage view = viewOf(picture);
  view.setDevicePixelRatio(scale);
  return view;
}

QImage viewOf(const Image& picture, double scale) {
  QImage view = viewOf(picture);
  view.setDevicePixelRatio(scale);
  return view;
}

}  // namespace fv
