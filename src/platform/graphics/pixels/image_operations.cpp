#include "platform/graphics/pixels/image_operations.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

#include "platform/graphics/image_surface.h"

namespace fv {

Image scaled(const Image& picture, Size size, Scaling scaling) {
  if (size == picture.size()) return picture;
  const bool thin = picture.bits() == 1 && (scaling == Scaling::KeepBlack || scaling == Scaling::KeepWhite);
  Image result = Image::create(size.width, size.height, thin ? 1 : 32);
  if (result.isNull() || picture.isNull()) return {};
  if (!thin) {
    BlitStyle style;
    style.smooth = scaling != Scaling::Nearest;
    makeImageSurface(result)->image({0, 0, double(size.width), double(size.height)}, picture,
                                    {0, 0, picture.width(), picture.height()}, style);
    return result;
  }
  // A new pixel is black (or white) when one of those it stands for is.
  const bool wanted = scaling == Scaling::KeepWhite;
  const auto from = [](int at, int old, int now) { return int(std::int64_t(at) * old / now); };
  for (int y = 0; y < size.height; ++y) {
    const int top = from(y, picture.height(), size.height);
    const int bottom = std::max(top + 1, from(y + 1, picture.height(), size.height));
    for (int x = 0; x < size.width; ++x) {
      const int left = from(x, picture.width(), size.width);
      const int right = std::max(left + 1, from(x + 1, picture.width(), size.width));
      bool found = false;
      for (int v = top; v < bottom && !found; ++v) {
        for (int u = left; u < right && !found; ++u) found = picture.bit(u, v) == wanted;
      }
      result.setBit(x, y, found == wanted);
    }
  }
  return result;
}

// Every pixel of the result from the place that the function names.
template <class Place>
static Image rearranged(const Image& picture, Size size, const Place& place) {
  Image result(size.width, size.height, picture.bits());
  for (int y = 0; y < size.height; ++y) {
    for (int x = 0; x < size.width; ++x) {
      const Point from = place(x, y);
      if (picture.bits() == 1) {
        result.setBit(x, y, picture.bit(from.x, from.y));
      } else {
        result.pixels(y)[x] = picture.pixels(from.y)[from.x];
      }
    }
  }
  return result;
}

Image flipped(const Image& picture, bool horizontally, bool vertically) {
  if (picture.isNull()) return {};
  const int right = picture.width() - 1, bottom = picture.height() - 1;
  return rearranged(picture, picture.size(), [&](int x, int y) {
    return Point{horizontally ? right - x : x, vertically ? bottom - y : y};
  });
}

Image rotated(const Image& picture, double degrees) {
  if (picture.isNull()) return {};
  const int width = picture.width(), height = picture.height();
  const double turn = degrees - 360 * std::floor(degrees / 360);
  if (turn == 0) return picture;
  if (turn == 180) return flipped(picture, true, true);
  if (turn == 90) return rearranged(picture, {height, width}, [&](int x, int y) { return Point{width - 1 - y, x}; });
  if (turn == 270) return rearranged(picture, {height, width}, [&](int x, int y) { return Point{y, height - 1 - x}; });

  const Matrix around = Matrix::translation(-width / 2.0, -height / 2.0).then(Matrix::rotation(turn));
  const PointF one = around.map({0, 0}), other = around.map({double(width), 0});
  const int across = int(std::ceil(2 * std::max(std::abs(one.x), std::abs(other.x)) - 1e-9));
  const int down = int(std::ceil(2 * std::max(std::abs(one.y), std::abs(other.y)) - 1e-9));
  Image result = Image::create(across, down, 32);
  if (result.isNull()) return {};
  const auto surface = makeImageSurface(result);
  surface->setMapping(around.then(Matrix::translation(across / 2.0, down / 2.0)));
  surface->image({0, 0, double(width), double(height)}, picture, {0, 0, width, height});
  return result;
}

Image upright(const Image& picture, int orientation) {
  switch (orientation) {
    case 2:
      return flipped(picture, true, false);
    case 3:
      return flipped(picture, true, true);
    case 4:
      return flipped(picture, false, true);
    case 5:
      return flipped(rotated(picture, 90), false, true);
    case 6:
      return rotated(picture, -90);
    case 7:
      return flipped(rotated(picture, -90), false, true);
    case 8:
      return rotated(picture, 90);
  }
  return picture;
}

Image flattened(const Image& picture, Color background) {
  if (picture.bits() == 1) return picture;
  Image result = picture;
  const std::uint32_t below = pixelOf(background);
  for (int y = 0; y < result.height(); ++y) {
    std::uint32_t* pixels = result.pixels(y);
    for (int x = 0; x < result.width(); ++x) {
      const std::uint32_t left = 255 - (pixels[x] >> 24);
      if (left == 0) continue;
      std::uint32_t sum = 0;
      for (const int shift : {0, 8, 16}) {
        const std::uint32_t shown = (pixels[x] >> shift & 255) + ((below >> shift & 255) * left + 127) / 255;
        sum |= std::min(shown, 255u) << shift;
      }
      pixels[x] = 0xFF000000u | sum;
    }
  }
  return result;
}

bool hasClearParts(const Image& picture) {
  for (int y = 0; picture.bits() == 32 && y < picture.height(); ++y) {
    const std::uint32_t* row = picture.pixels(y);
    if (std::any_of(row, row + picture.width(), [](std::uint32_t pixel) { return pixel >> 24 != 255; })) return true;
  }
  return false;
}

Image colorsThroughout(const Image& picture) {
  Image colors = picture;
  std::uint32_t last = pixelOf(White);
  for (int y = 0; y < picture.height(); ++y) {
    const std::uint32_t* row = picture.pixels(y);
    const std::uint32_t* above = picture.pixels(std::max(y - 1, 0));
    const std::uint32_t* below = picture.pixels(std::min(y + 1, picture.height() - 1));
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint32_t nearby[] = {row[x], row[std::max(x - 1, 0)], row[std::min(x + 1, picture.width() - 1)],
                                      above[x], below[x]};
      const auto shown = std::ranges::find_if(nearby, [](std::uint32_t pixel) { return pixel >> 24; });
      if (shown != std::end(nearby)) {
        const std::uint32_t alpha = *shown >> 24;
        last = 0xFF;
        for (const int shift : {16, 8, 0}) last = last << 8 | std::min(255u, (*shown >> shift & 255) * 255 / alpha);
      }
      colors.pixels(y)[x] = last;
    }
  }
  return colors;
}

namespace {

constexpr int CellBits = 5;  // of each channel, where colors are counted or found by cells

std::size_t cellOf(Color color) {
  constexpr int Rest = 8 - CellBits;
  return std::size_t(color.red >> Rest) << 2 * CellBits | std::size_t(color.green >> Rest) << CellBits |
         std::size_t(color.blue >> Rest);
}

struct Share {
  std::uint64_t count = 0, red = 0, green = 0, blue = 0;
  void add(const Share& other) {
    count += other.count;
    red += other.red;
    green += other.green;
    blue += other.blue;
  }
  Color mean() const {
    const auto part = [&](std::uint64_t sum) { return std::uint8_t((sum + count / 2) / count); };
    return {part(red), part(green), part(blue)};
  }
};

// Halves the group of colors that spreads widest, until there are enough.
std::vector<Color> cutColors(std::vector<Share> shares, int colors) {
  struct Group {
    std::size_t begin, end;
    double spread;
    int channel;
  };
  const auto value = [](const Share& share, int channel) {
    return double(channel == 0 ? share.red : channel == 1 ? share.green : share.blue) / double(share.count);
  };
  const auto group = [&](std::size_t begin, std::size_t end) {
    Group made{begin, end, 0, 0};
    double total = 0;
    for (std::size_t i = begin; i < end; ++i) total += double(shares[i].count);
    for (int channel = 0; channel < 3; ++channel) {
      double mean = 0, spread = 0;
      for (std::size_t i = begin; i < end; ++i) mean += value(shares[i], channel) * double(shares[i].count) / total;
      for (std::size_t i = begin; i < end; ++i) {
        spread += std::pow(value(shares[i], channel) - mean, 2) * double(shares[i].count);
      }
      if (spread > made.spread) made.spread = spread, made.channel = channel;
    }
    return made;
  };
  std::vector<Group> groups = {group(0, shares.size())};
  while (int(groups.size()) < colors) {
    const auto widest = std::max_element(groups.begin(), groups.end(),
                                         [](const Group& a, const Group& b) { return a.spread < b.spread; });
    if (widest->spread == 0) break;
    const Group old = *widest;
    std::sort(shares.begin() + long(old.begin), shares.begin() + long(old.end),
              [&](const Share& a, const Share& b) { return value(a, old.channel) < value(b, old.channel); });
    double total = 0, part = 0;
    for (std::size_t i = old.begin; i < old.end; ++i) total += double(shares[i].count);
    std::size_t cut = old.begin;
    do part += double(shares[cut++].count);
    while (cut + 1 < old.end && part < total / 2);
    *widest = group(old.begin, cut);
    groups.push_back(group(cut, old.end));
  }
  std::vector<Color> palette;
  for (const Group& made : groups) {
    Share sum;
    for (std::size_t i = made.begin; i < made.end; ++i) sum.add(shares[i]);
    palette.push_back(sum.mean());
  }
  return palette;
}

// The nearest color of a palette; the answers are kept.
class NearestColor {
 public:
  explicit NearestColor(const std::vector<Color>& palette) : palette_(palette), cells_(1u << 3 * CellBits, -1) {
    for (std::size_t i = 0; i < palette.size(); ++i) exact_.try_emplace(palette[i].value(), int(i));
  }
  int operator()(Color color) {
    const auto found = exact_.find(color.value());
    if (found != exact_.end()) return found->second;
    std::int16_t& cell = cells_[cellOf(color)];
    if (cell < 0) {
      int least = INT32_MAX;
      for (std::size_t i = 0; i < palette_.size(); ++i) {
        const int red = palette_[i].red - color.red, green = palette_[i].green - color.green;
        const int blue = palette_[i].blue - color.blue;
        const int distance = 3 * red * red + 6 * green * green + blue * blue;
        if (distance < least) least = distance, cell = std::int16_t(i);
      }
    }
    return cell;
  }

 private:
  const std::vector<Color>& palette_;
  std::vector<std::int16_t> cells_;
  std::unordered_map<std::uint32_t, int> exact_;
};

}  // namespace

std::vector<Color> choosePalette(const Image& picture, int colors) {
  colors = std::clamp(colors, 1, 256);
  if (picture.bits() == 1) return {Black, White};
  std::vector<Color> found;  // all, as long as they are few
  std::unordered_map<std::uint32_t, int> known;
  std::vector<Share> cells(1u << 3 * CellBits);
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t last = 0;
    Color color;
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint32_t pixel = picture.pixels(y)[x];
      if (pixel >> 24 == 0) continue;
      if (pixel != last) {
        color = picture.color(x, y).withAlpha(255);
        if (int(found.size()) <= colors && known.try_emplace(color.value(), 0).second) found.push_back(color);
        last = pixel;
      }
      cells[cellOf(color)].add({1, color.red, color.green, color.blue});
    }
  }
  if (found.empty()) return {Black};
  if (int(found.size()) <= colors) return found;
  std::erase_if(cells, [](const Share& share) { return share.count == 0; });
  return cutColors(std::move(cells), colors);
}

void IndexedImage::packRow(int y, int bitsPerPixel, std::uint8_t* to) const {
  const std::uint8_t* from = row(y);
  const int together = 8 / bitsPerPixel;
  for (int x = 0; x < size.width; x += together) {
    int byte = 0;
    for (int i = 0; i < together; ++i) byte = byte << bitsPerPixel | (x + i < size.width ? from[x + i] : 0);
    *to++ = std::uint8_t(byte);
  }
}

IndexedImage indexed(const Image& picture, std::vector<Color> palette, bool dither) {
  IndexedImage result{picture.size(), std::move(palette), {}};
  if (result.colors.empty()) result.colors = {Black, White};
  result.numbers.resize(std::size_t(picture.width()) * std::size_t(picture.height()));
  NearestColor nearest(result.colors);
  // What the pixels of this row and the next still owe, in sixteenths, a channel each; one place more at both ends.
  std::vector<std::array<int, 3>> owed(std::size_t(picture.width()) + 2), next(owed.size());
  std::uint8_t* number = result.numbers.data();
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      const Color color = picture.color(x, y);
      if (!dither) {
        *number++ = std::uint8_t(nearest(color));
        continue;
      }
      std::array<int, 3> wanted = {color.red, color.green, color.blue};
      for (std::size_t i = 0; i < 3; ++i) wanted[i] = std::clamp(wanted[i] + owed[std::size_t(x) + 1][i] / 16, 0, 255);
      *number = std::uint8_t(nearest({std::uint8_t(wanted[0]), std::uint8_t(wanted[1]), std::uint8_t(wanted[2])}));
      const Color taken = result.colors[*number++];
      const std::array<int, 3> given = {taken.red, taken.green, taken.blue};
      for (std::size_t i = 0; i < 3; ++i) {
        const int error = wanted[i] - given[i];
        owed[std::size_t(x) + 2][i] += error * 7;
        next[std::size_t(x)][i] += error * 3;
        next[std::size_t(x) + 1][i] += error * 5;
        next[std::size_t(x) + 2][i] += error;
      }
    }
    std::swap(owed, next);
    std::fill(next.begin(), next.end(), std::array<int, 3>());
  }
  return result;
}

Image withPalette(const Image& picture, const std::vector<Color>& palette, bool dither) {
  if (picture.isNull()) return {};
  const IndexedImage numbers = indexed(picture, palette, dither);
  Image result(picture.width(), picture.height(), 32);
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint8_t alpha = picture.color(x, y).alpha;
      result.setColor(x, y, numbers.colors[numbers.row(y)[x]].withAlpha(alpha));
    }
  }
  return result;
}

// Each channel of each pixel through one table.
static Image toned(const Image& picture, const std::array<std::uint8_t, 256>& table) {
  if (picture.bits() == 1) return picture;
  Image result = picture;
  for (int y = 0; y < result.height(); ++y) {
    for (int x = 0; x < result.width(); ++x) {
      const Color color = result.color(x, y);
      result.setColor(x, y, {table[color.red], table[color.green], table[color.blue], color.alpha});
    }
  }
  return result;
}

Image withBrightness(const Image& picture, int brightness, int contrast) {
  // At full contrast only black and white are left, at none a middle grey.
  const double slope = std::tan((std::clamp(contrast, -100, 100) + 100) * 3.14159265358979 / 400);
  std::array<std::uint8_t, 256> table;
  for (int i = 0; i < 256; ++i) {
    const double value = (i - 127.5) * std::min(slope, 1e6) + 127.5 + std::clamp(brightness, -100, 100) * 2.55;
    table[std::size_t(i)] = std::uint8_t(std::lround(std::clamp(value, 0.0, 255.0)));
  }
  return toned(picture, table);
}

Image withGamma(const Image& picture, double gamma) {
  std::array<std::uint8_t, 256> table;
  for (int i = 0; i < 256; ++i) {
    table[std::size_t(i)] = std::uint8_t(std::lround(255 * std::pow(i / 255.0, 1 / std::max(gamma, 0.01))));
  }
  return toned(picture, table);
}

bool hasHalfTransparentPixels(const Image& image) {
  for (int y = 0; y < image.height(); ++y) {
    const std::uint32_t* row = image.pixels(y);
    if (std::any_of(row, row + image.width(), isHalfTransparent)) return true;
  }
  return false;
}

bool hasShades(const Image& image) {
  if (image.bits() == 1 || image.jpeg() || !hasHalfTransparentPixels(image)) return false;
  const auto isEdge = [&](int x, int y) {
    bool opaque = false, none = false;
    for (int v = std::max(y - 1, 0); v <= std::min(y + 1, image.height() - 1); ++v) {
      for (int u = std::max(x - 1, 0); u <= std::min(x + 1, image.width() - 1); ++u) {
        const std::uint32_t alpha = image.pixels(v)[u] >> 24;
        opaque = opaque || alpha == 255;
        none = none || alpha == 0;
      }
    }
    return opaque && none;
  };
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (isHalfTransparent(image.pixels(y)[x]) && !isEdge(x, y)) return true;
    }
  }
  return false;
}

Image shadesAsDots(Image picture) {
  Image cover = picture;
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t* row = cover.pixels(y);
    for (int x = 0; x < picture.width(); ++x) row[x] = 0xFF000000 | (row[x] >> 24) * 0x010101;
  }
  const IndexedImage dots = indexed(cover, {Black, White}, true);
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      std::uint32_t& pixel = picture.pixels(y)[x];
      pixel = dots.row(y)[x] == 0 ? 0 : pixelOf(picture.color(x, y).withAlpha(255));
    }
  }
  return picture;
}

}  // namespace fv
