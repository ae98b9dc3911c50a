#include "docfile/flat/screen_bitmaps.h"

#include <algorithm>

#include "platform/graphics/imaging.h"

namespace fv {

// Black and white, or the sixteen colors that every screen had: bits for red, green and blue, and a lighter half.
static Color colorOf(int number, int depth) {
  if (depth == 1) return number ? White : Black;
  constexpr int LightGray = 7, Gray = 8;
  const std::uint8_t level = number == LightGray ? 0xC0 : number < Gray ? 0x80 : 0xFF;
  if (number == Gray) return {0x80, 0x80, 0x80};
  const auto part = [&](int bit) { return number & bit ? level : std::uint8_t(0); };
  return {part(1), part(2), part(4)};
}

std::vector<std::uint8_t> fileOfScreenBitmap(Bytes bitmap) {
  ByteReader head(bitmap);
  head.skip(4);  // two words without meaning in a file
  const int width = head.u16(), height = head.u16(), rowBytes = head.u16(), planes = head.u8(), bits = head.u8();
  head.skip(4);
  const int depth = planes * bits;
  const bool namesColors = planes == 1 && (bits == 24 || bits == 32);
  if (!head.good() || (depth != 1 && depth != 4 && !namesColors) || rowBytes * 8 < width * bits) return {};
  if (head.left() < std::size_t(rowBytes) * std::size_t(planes) * std::size_t(height)) return {};
  Image image = Image::create(width, height, 32);
  if (image.isNull()) return {};
  for (int y = 0; y < height; ++y) {
    const Bytes row = head.take(std::size_t(rowBytes * planes));  // its planes stand one behind the other
    for (int x = 0; x < width; ++x) {
      if (namesColors) {
        const std::uint8_t* pixel = &row[std::size_t(x * bits / 8)];
        image.setColor(x, y, {pixel[2], pixel[1], pixel[0]});
        continue;
      }
      int number = 0;
      for (int plane = 0; plane < planes; ++plane) {
        const int place = x * bits, byte = row[std::size_t(plane * rowBytes + place / 8)];
        number |= (byte >> (8 - bits - place % 8) & ((1 << bits) - 1)) << plane * bits;
      }
      image.setColor(x, y, colorOf(number, depth));
    }
  }
  return writePicture(image, {.bitsPerPixel = std::min(depth, 24)});
}

}  // namespace fv
