#include "platform/graphics/paper/picture_packing.h"

#include <zlib.h>

#include <algorithm>

#include "platform/graphics/imaging.h"
#include "platform/graphics/pixels/image_operations.h"

namespace fv {

namespace {

std::string deflated(const std::string& bytes) {
  constexpr int Quick = 4;  // more would save 3 % in twice the time
  uLongf size = compressBound(uLong(bytes.size()));
  std::string result(size, '\0');
  compress2(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
            uLong(bytes.size()), Quick);
  result.resize(size);
  return result;
}

template <class Test>
std::string bitsWhere(const Image& image, Test test) {
  const std::size_t rowBytes = std::size_t(image.width() + 7) / 8;
  std::string bits(rowBytes * std::size_t(image.height()), '\0');
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (test(x, y)) bits[rowBytes * std::size_t(y) + std::size_t(x) / 8] |= char(0x80 >> x % 8);
    }
  }
  return deflated(bits);
}

PackedPicture packedBits(const PaperPicture& picture) {
  const Image& image = picture.image;
  PackedPicture result{image.size(), PackedPicture::Colors::Two};
  result.first = picture.black, result.second = picture.white;
  bool set = true;  // which pixels take the first color of a stencil
  if (picture.white.alpha == 0 || picture.black.alpha == 0) {
    result.colors = PackedPicture::Colors::Stencil;
    set = picture.black.alpha == 0;
    if (set) result.first = picture.white;
  }
  result.data = bitsWhere(image, [&](int x, int y) { return image.bit(x, y) == set; });
  return result;
}

// The language knows no half-transparent pixels, and mixed with white they would become a light rim on a colored
// ground.
Image withCutEdges(Image image) {
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      std::uint32_t& pixel = image.pixels(y)[x];
      if (isHalfTransparent(pixel)) pixel = pixel >> 24 < 128 ? 0 : pixelOf(image.color(x, y).withAlpha(255));
    }
  }
  return image;
}

// What the pixels of a picture have in common.
struct Traits {
  std::uint32_t first = 0, second = 0;  // the only colors, while there are no more than two
  Color firstColor, secondColor;
  bool few = true, holes = false, gray = true;

  explicit Traits(const Image& image) {
    for (int y = 0; y < image.height(); ++y) {
      const std::uint32_t* row = image.pixels(y);
      for (int x = 0; x < image.width(); ++x) {
        const std::uint32_t pixel = row[x];
        if (isHole(pixel)) {
          holes = true;
          continue;
        }
        gray = gray && (pixel & 255) == (pixel >> 8 & 255) && (pixel & 255) == (pixel >> 16 & 255);
        if (!first) first = pixel, firstColor = image.color(x, y);
        if (pixel != first && !second) second = pixel, secondColor = image.color(x, y);
        few = few && (pixel == first || pixel == second);
      }
    }
  }
  static bool isHole(std::uint32_t pixel) { return pixel >> 24 == 0; }
};

std::string channelsOf(const Image& image, bool gray) {
  std::string data;
  data.reserve(std::size_t(image.width()) * std::size_t(image.height()) * (gray ? 1 : 3));
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      const std::uint32_t pixel = image.pixels(y)[x];
      data += char(pixel >> 16);
      if (!gray) data += char(pixel >> 8), data += char(pixel);
    }
  }
  return deflated(data);
}

}  // namespace

PackedPicture packed(const PaperPicture& picture) {
  const Image& image = picture.image;
  if (image.bits() == 1) return packedBits(picture);
  PackedPicture result{image.size()};
  if (image.jpeg()) {
    const std::optional<PictureInfo> info = readPictureInfo(*image.jpeg());
    result.colors = info && info->bitsPerPixel == 8 ? PackedPicture::Colors::Gray : PackedPicture::Colors::Rgb;
    result.packing = PackedPicture::Packing::Jpeg;
    result.data.assign(image.jpeg()->begin(), image.jpeg()->end());
    return result;
  }
  if (hasHalfTransparentPixels(image)) return packed({withCutEdges(image), {}, {}});
  const Traits traits(image);
  const auto pixel = [&](int x, int y) { return image.pixels(y)[x]; };
  result.first = traits.firstColor, result.second = traits.secondColor;
  if (traits.few && !traits.second) {
    result.colors = PackedPicture::Colors::Stencil;
    result.data = bitsWhere(image, [&](int x, int y) { return !Traits::isHole(pixel(x, y)); });
  } else if (traits.few && !traits.holes) {
    result.colors = PackedPicture::Colors::Two;
    result.data = bitsWhere(image, [&](int x, int y) { return pixel(x, y) == traits.second; });
  } else {
    result.colors = traits.gray ? PackedPicture::Colors::Gray : PackedPicture::Colors::Rgb;
    result.data = channelsOf(image, traits.gray);
    if (traits.holes) result.mask = bitsWhere(image, [&](int x, int y) { return Traits::isHole(pixel(x, y)); });
  }
  return result;
}

void appendAscii85(std::string& text, std::string_view bytes) {
  constexpr std::size_t GroupsInLine = 16;
  const std::size_t start = text.size(), groups = (bytes.size() + 3) / 4;
  text.resize(start + groups * 5 + groups / GroupsInLine * 2 + 8);
  char* to = text.data() + start;
  for (std::size_t group = 0; group < groups; ++group) {
    const std::size_t at = group * 4, count = std::min<std::size_t>(4, bytes.size() - at);
    std::uint32_t word = 0;
    for (std::size_t k = 0; k < 4; ++k) word = word << 8 | (k < count ? std::uint8_t(bytes[at + k]) : 0);
    char digits[5];
    for (int k = 5; k-- > 0; word /= 85) digits[k] = char('!' + word % 85);
    if (group % GroupsInLine == 0) {
      if (group > 0) *to++ = '\n';
      if (digits[0] == '%') *to++ = ' ';
    }
    to = std::copy_n(digits, count + 1, to);
  }
  text.resize(std::size_t(to - text.data()));
  text += "~>\n";
}

}  // namespace fv
