// Bitmaps as they stand in BMP files, metafiles and on the clipboard: a header, its colors, then the rows.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "platform/files/bytes.h"
#include "platform/graphics/pixels/image_operations.h"

namespace fv {

struct BitmapHeader {
  Size size;
  bool topDown = false;  // else the last row comes first
  int bitsPerPixel = 24;
  std::uint32_t compression = 0;
  std::int32_t perMeterX = 0;  // pixels
  std::int32_t perMeterY = 0;
  std::array<std::uint32_t, 4> masks = {};  // red, green, blue and alpha in 16 and 32 bits
  std::size_t colorsAt = 40;                // bytes from the start of the header
  std::size_t colorBytes = 4;               // 3 in the oldest form
  std::size_t colors = 0;
  std::size_t rowsAt = 40;  // where they follow the colors at once

  std::size_t rowBytes() const { return (std::size_t(size.width) * std::size_t(bitsPerPixel) + 31) / 32 * 4; }
};

// None when it contradicts itself or asks for more than a picture may hold.
std::optional<BitmapHeader> readBitmapHeader(Bytes bitmap);
std::vector<Color> readBitmapColors(Bytes bitmap, const BitmapHeader& header);

// A picture of 1 bit where plain black and white are stored. None when rows are missing.
std::optional<Image> readBitmapRows(const BitmapHeader& header, std::span<const Color> colors, Bytes rows);

std::vector<std::uint8_t> packBitmap(const Image& picture, bool alpha, double dotsPerInchX = 0,
                                     double dotsPerInchY = 0);
std::vector<std::uint8_t> packBitmap(const IndexedImage& picture, int bitsPerPixel, double dotsPerInchX = 0,
                                     double dotsPerInchY = 0);

}  // namespace fv
