// A picture in memory: 32 bits a pixel (premultiplied alpha, blue in the lowest byte) or 1 bit a pixel.
#pragma once

#include <cstdint>
#include <memory>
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
  static constexpr std::int64_t MaxImagePixels = 16384 * 12288;  // of the largest photographs of phones; 805 MB
  // A photograph whose pixels are unpacked when somebody first looks at one.
  static Image ofJpeg(Size size, std::shared_ptr<const std::vector<std::uint8_t>> file);

  bool isNull() const { return width_ == 0; }
  int width() const { return width_; }
  int height() const { return height_; }
  Size size() const { return {width_, height_}; }
  int bits() const { return bits_; }
  int stride() const { return stride_; }  // bytes from a row to the next; a multiple of 4

  std::uint8_t* row(int y) {
    if (origin_) leaveOrigin();
    return bytes_.data() + std::size_t(y) * stride_;
  }
  const std::uint8_t* row(int y) const {
    if (bytes_.empty()) unpack();
    return bytes_.data() + std::size_t(y) * stride_;
  }
  std::uint32_t* pixels(int y) { return reinterpret_cast<std::uint32_t*>(row(y)); }
  const std::uint32_t* pixels(int y) const { return reinterpret_cast<const std::uint32_t*>(row(y)); }

  // In a picture of 1 bit the highest bit of a byte is the leftmost pixel; set means white.
  bool bit(int x, int y) const { return row(y)[x / 8] >> (7 - x % 8) & 1; }
  void setBit(int x, int y, bool white);

  Color color(int x, int y) const;
  void setColor(int x, int y, Color color);
  void fill(Color color);

  // A number that this picture shares with its copies, until one of them is changed.
  std::uint64_t identity() const;
  // The file that holds exactly these pixels; null when there is none.
  const std::shared_ptr<const std::vector<std::uint8_t>>& jpeg() const;

  friend bool operator==(const Image& a, const Image& b);

 private:
  struct Origin {
    std::uint64_t identity;
    std::shared_ptr<const std::vector<std::uint8_t>> jpeg;
  };
  static std::shared_ptr<const Origin> newOrigin(std::shared_ptr<const std::vector<std::uint8_t>> jpeg);
  void leaveOrigin();  // the pixels are about to change
  void unpack() const;

  int width_ = 0;
  int height_ = 0;
  int bits_ = 32;
  int stride_ = 0;
  mutable std::vector<std::uint8_t> bytes_;       // none as long as only the file was needed
  mutable std::shared_ptr<const Origin> origin_;  // none as long as nobody asked
};

}  // namespace fv
