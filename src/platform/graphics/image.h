// A picture in memory: 32 bits a pixel (premultiplied alpha, blue in the lowest byte) or 1 bit a pixel.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/graphics/types.h"

namespace fv {

// How a color stands in a picture of 32 bits.
std::uint32_t pixelOf(Color color);

class Image {
 public:
  Image() = default;
  // Bits is 1 or 32. All pixels start at zero: transparent, or black in a picture of 1 bit.
  Image(int width, int height, int bits);

  // None when a side is below 1 or the picture would hold more than MaxImagePixels.
  static Image create(int width, int height, int bits);
  static constexpr std::int64_t MaxImagePixels = 400'000'000;

  bool isNull() const { return width_ == 0; }
  int width() const { return width_; }
  int height() const { return height_; }
  Size size() const { return {width_, height_}; }
  int bits() const { return bits_; }
  int stride() const { return stride_; }  // bytes from a row to the next; a multiple of 4

  std::uint8_t* row(int y) { return bytes_.data() + std::size_t(y) * stride_; }
  const std::uint8_t* row(int y) const { return bytes_.data() + std::size_t(y) * stride_; }
  std::uint32_t* pixels(int y) { return reinterpret_cast<std::uint32_t*>(row(y)); }
  const std::uint32_t* pixels(int y) const { return reinterpret_cast<const std::uint32_t*>(row(y)); }

  // In a picture of 1 bit the highest bit of a byte is the leftmost pixel; set means white.
  bool bit(int x, int y) const { return row(y)[x / 8] >> (7 - x % 8) & 1; }
  void setBit(int x, int y, bool white);

  Color color(int x, int y) const;
  void setColor(int x, int y, Color color);
  void fill(Color color);

  friend bool operator==(const Image&, const Image&) = default;

 private:
  int width_ = 0;
  int height_ = 0;
  int bits_ = 32;
  int stride_ = 0;
  std::vector<std::uint8_t> bytes_;
};

}  // namespace fv
