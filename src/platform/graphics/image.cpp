#include "platform/graphics/image.h"

#include <algorithm>
#include <cassert>

namespace fv {

std::uint32_t pixelOf(Color color) {
  const auto scaled = [&](std::uint8_t channel) { return std::uint32_t((channel * color.alpha + 127) / 255); };
  return std::uint32_t(color.alpha) << 24 | scaled(color.red) << 16 | scaled(color.green) << 8 | scaled(color.blue);
}

Image::Image(int width, int height, int bits)
    : width_(width), height_(height), bits_(bits), stride_(bits == 1 ? (width + 31) / 32 * 4 : width * 4) {
  assert(width > 0 && height > 0 && (bits == 1 || bits == 32));
  bytes_.resize(std::size_t(stride_) * height);
}

Image Image::create(int width, int height, int bits) {
  if (width < 1 || height < 1 || std::int64_t(width) * height > MaxImagePixels) return {};
  return Image(width, height, bits);
}

void Image::setBit(int x, int y, bool white) {
  std::uint8_t& byte = row(y)[x / 8];
  const std::uint8_t mask = std::uint8_t(0x80 >> x % 8);
  byte = white ? byte | mask : byte & ~mask;
}

Color Image::color(int x, int y) const {
  if (bits_ == 1) return bit(x, y) ? White : Black;
  const std::uint32_t pixel = pixels(y)[x];
  const unsigned alpha = pixel >> 24;
  if (alpha == 0) return Black.withAlpha(0);
  const auto plain = [&](unsigned premultiplied) {
    return std::uint8_t(std::min(255u, (premultiplied * 255 + alpha / 2) / alpha));
  };
  return {plain(pixel >> 16 & 255), plain(pixel >> 8 & 255), plain(pixel & 255), std::uint8_t(alpha)};
}

void Image::setColor(int x, int y, Color color) {
  if (bits_ == 1) return setBit(x, y, color.red + color.green + color.blue >= 384);
  pixels(y)[x] = pixelOf(color);
}

void Image::fill(Color color) {
  if (bits_ == 1) {
    std::fill(bytes_.begin(), bytes_.end(), color.red + color.green + color.blue >= 384 ? 0xFF : 0);
    return;
  }
  const std::uint32_t pixel = pixelOf(color);
  for (int y = 0; y < height_; ++y) std::fill_n(pixels(y), width_, pixel);
}

}  // namespace fv
