#include <algorithm>

#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

constexpr std::size_t HeaderBytes = 128, ColorsBytes = 768;
constexpr std::uint8_t Run = 0xC0, LongestRun = 63, ColorsFollow = 12;

struct Header {
  Size size;
  int bits = 0;    // of a pixel in a plane
  int planes = 0;  // one below the other in each row
  std::size_t planeBytes = 0;
  double dotsPerInchX = 0, dotsPerInchY = 0;

  explicit Header(Bytes file) {
    ByteReader in(file);
    in.skip(3);
    bits = in.u8();
    const int left = in.u16(), top = in.u16(), right = in.u16(), bottom = in.u16();
    size = {right - left + 1, bottom - top + 1};
    dotsPerInchX = in.u16();
    dotsPerInchY = in.u16();
    in.skip(49);
    planes = in.u8();
    planeBytes = in.u16();
  }
  bool sound() const {
    const bool known = bits == 8 ? planes == 1 || planes == 3 || planes == 4
                                 : bits * planes <= 4 && planes > 0 && (bits == 1 || planes == 1);
    return known && size.width > 0 && size.height > 0 && planeBytes * 8 >= std::size_t(size.width) * std::size_t(bits);
  }
};

// Runs may reach from one row into the next.
class Rows {
 public:
  Rows(Bytes file, bool packed) : in_(file, HeaderBytes), packed_(packed) {}

  bool next(std::vector<std::uint8_t>& row) {
    for (std::uint8_t& byte : row) {
      if (left_ == 0) {
        left_ = 1;
        value_ = in_.u8();
        if (packed_ && value_ >= Run) left_ = value_ - Run, value_ = in_.u8();
        if (!in_.good()) return false;
        if (left_ == 0) left_ = 1;
      }
      byte = value_;
      --left_;
    }
    return true;
  }

 private:
  ByteReader in_;
  bool packed_;
  int left_ = 0;
  std::uint8_t value_ = 0;
};

std::vector<Color> colorsOf(Bytes file, const Header& header) {
  const int count = 1 << header.bits * header.planes;
  std::vector<Color> colors;
  std::size_t at = 16;
  if (header.bits == 8) {
    at = file.size() - std::min(file.size(), ColorsBytes);
    if (at <= HeaderBytes || file[at - 1] != ColorsFollow) {  // grays
      for (int i = 0; i < count; ++i) colors.push_back({std::uint8_t(i), std::uint8_t(i), std::uint8_t(i)});
      return colors;
    }
  }
  ByteReader in(file, at);
  for (int i = 0; i < count; ++i) {
    const std::uint8_t red = in.u8(), green = in.u8();
    colors.push_back({red, green, in.u8()});
  }
  return colors;
}

void appendPacked(std::vector<std::uint8_t>& file, const std::vector<std::uint8_t>& row) {
  for (std::size_t i = 0; i < row.size();) {
    std::size_t run = 1;
    while (run < LongestRun && i + run < row.size() && row[i + run] == row[i]) ++run;
    if (run > 1 || row[i] >= Run) file.push_back(std::uint8_t(Run + run));
    file.push_back(row[i]);
    i += run;
  }
}

}  // namespace

bool looksLikePcx(Bytes start) {
  return start.size() >= 4 && start[0] == 10 && start[1] <= 5 && start[2] <= 1 &&
         (start[3] == 1 || start[3] == 2 || start[3] == 4 || start[3] == 8);
}

std::optional<Picture> readPcx(Bytes file, Extent extent) {
  if (file.size() <= HeaderBytes) return std::nullopt;
  constexpr int PixelsOfRun = LongestRun * 8;
  const Header header(file);
  if (!header.sound() || !canHold(file.size(), PixelsOfRun, header.size.width, header.size.height)) return std::nullopt;
  Picture picture;
  picture.info.size = header.size;
  picture.info.bitsPerPixel = header.bits * header.planes;
  picture.info.dotsPerInchX = header.dotsPerInchX;
  picture.info.dotsPerInchY = header.dotsPerInchY;
  const bool blackAndWhite = picture.info.bitsPerPixel == 1, full = header.planes >= 3 && header.bits == 8;
  if (!full) picture.palette = colorsOf(file, header);
  // A palette that says nothing means black and white.
  const bool inverted = blackAndWhite && picture.palette[0].green > picture.palette[1].green;
  if (blackAndWhite) picture.palette.clear();
  if (extent == Extent::Info) return picture;

  Image image(header.size.width, header.size.height, blackAndWhite ? 1 : 32);
  std::vector<std::uint8_t> row(header.planeBytes * std::size_t(header.planes));
  Rows rows(file, file[2] == 1);
  for (int y = 0; y < image.height(); ++y) {
    if (!rows.next(row)) return std::nullopt;
    const auto value = [&](int x, int plane) {
      const int bit = x * header.bits, byte = row[header.planeBytes * std::size_t(plane) + std::size_t(bit / 8)];
      return byte >> (8 - header.bits - bit % 8) & ((1 << header.bits) - 1);
    };
    for (int x = 0; x < image.width(); ++x) {
      if (blackAndWhite) {
        image.setBit(x, y, bool(value(x, 0)) != inverted);
      } else if (full) {
        image.setColor(x, y, {std::uint8_t(value(x, 0)), std::uint8_t(value(x, 1)), std::uint8_t(value(x, 2))});
      } else {
        int number = 0;
        for (int plane = 0; plane < header.planes; ++plane) number |= value(x, plane) << plane * header.bits;
        image.setColor(x, y, picture.palette[std::size_t(number)]);
      }
    }
  }
  picture.frames.push_back({std::move(image), 0});
  return picture;
}

std::vector<std::uint8_t> writePcx(const Image& picture, const PictureOptions& options) {
  constexpr int Most = 0xFFFF;
  const Size size = picture.size();
  if (size.width > Most || size.height > Most) return {};
  const Image shown = flattened(picture, White);
  IndexedImage numbers = options.bitsPerPixel <= 8 ? indexedFor(shown, options) : IndexedImage();
  // Pictures of 1 bit come out inverted in some programs, so they get a palette too.
  const int planes = options.bitsPerPixel <= 8 ? 1 : 3;
  const std::size_t planeBytes = std::size_t(size.width + 1) / 2 * 2;
  const auto dots = [](double perInch) { return std::uint16_t(std::clamp(perInch, 0., double(Most)) + 0.5); };

  ByteWriter file;
  for (const int byte : {10, 5, 1, 8}) file.u8(std::uint8_t(byte));
  for (const int side : {0, 0, size.width - 1, size.height - 1}) file.u16(std::uint16_t(side));
  file.u16(dots(options.dotsPerInchX));
  file.u16(dots(options.dotsPerInchY));
  file.bytes.resize(file.bytes.size() + 49);
  file.u8(std::uint8_t(planes));
  file.u16(std::uint16_t(planeBytes));
  file.u16(1);
  file.bytes.resize(HeaderBytes);

  std::vector<std::uint8_t> row(planeBytes);
  for (int y = 0; y < size.height; ++y) {
    for (int plane = 0; plane < planes; ++plane) {
      if (planes == 1) {
        numbers.packRow(y, 8, row.data());
      } else {
        for (int x = 0; x < size.width; ++x) {
          const Color color = shown.color(x, y);
          row[std::size_t(x)] = plane == 0 ? color.red : plane == 1 ? color.green : color.blue;
        }
      }
      appendPacked(file.bytes, row);
    }
  }
  if (planes == 1) {
    numbers.colors.resize(ColorsBytes / 3);
    file.u8(ColorsFollow);
    for (const Color color : numbers.colors) file.u8(color.red), file.u8(color.green), file.u8(color.blue);
  }
  return std::move(file.bytes);
}

}  // namespace fv
