#include "platform/graphics/pixels/packed_bitmap.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

namespace fv {

namespace {

enum Compression : std::uint32_t { Plain = 0, Runs8 = 1, Runs4 = 2, Masks = 3, AlphaMasks = 6 };

constexpr std::size_t OldestHeader = 12;

bool known(const BitmapHeader& header) {
  const int bits = header.bitsPerPixel;
  switch (header.compression) {
    case Plain:
      return bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32;
    case Runs8:
      return bits == 8 && !header.topDown;
    case Runs4:
      return bits == 4 && !header.topDown;
    case Masks:
    case AlphaMasks:
      return bits == 16 || bits == 32;
  }
  return false;
}

// One channel of a pixel, spread to 8 bits.
std::uint8_t channel(std::uint32_t pixel, std::uint32_t mask) {
  if (mask == 0) return 0;
  const std::uint64_t most = mask >> std::countr_zero(mask);
  return std::uint8_t(((pixel & mask) >> std::countr_zero(mask)) * std::uint64_t(255) / most);
}

// Numbers of colors, one byte a pixel, top row first. Pixels that the runs leave out have color 0.
std::optional<std::vector<std::uint8_t>> unpackRuns(const BitmapHeader& header, Bytes rows) {
  const int width = header.size.width, height = header.size.height;
  const bool four = header.compression == Runs4;
  std::vector<std::uint8_t> numbers(std::size_t(width) * std::size_t(height));
  ByteReader reader(rows);
  int x = 0, y = height - 1;
  const auto set = [&](int number) {
    if (x < width && y >= 0) numbers[std::size_t(y) * std::size_t(width) + std::size_t(x)] = std::uint8_t(number);
    ++x;
  };
  while (reader.left() >= 2 && y >= 0) {
    const int count = reader.u8(), value = reader.u8();
    if (count > 0) {
      for (int i = 0; i < count; ++i) set(!four ? value : i % 2 == 0 ? value >> 4 : value & 15);
    } else if (value == 0) {
      x = 0;
      --y;
    } else if (value == 1) {
      return numbers;
    } else if (value == 2) {
      x += reader.u8();
      y -= reader.u8();
    } else {
      const Bytes plain = reader.take(std::size_t(four ? (value + 1) / 2 : value));
      if (plain.empty()) return std::nullopt;
      for (int i = 0; i < value; ++i) {
        const int byte = plain[std::size_t(four ? i / 2 : i)];
        set(!four ? byte : i % 2 == 0 ? byte >> 4 : byte & 15);
      }
      if (plain.size() % 2 != 0) reader.skip(1);
    }
  }
  return numbers;
}

struct PixelTable {
  std::array<std::uint32_t, 256> pixels;
  explicit PixelTable(std::span<const Color> colors) {
    pixels.fill(pixelOf(Black));
    for (std::size_t i = 0; i < std::min<std::size_t>(256, colors.size()); ++i) pixels[i] = pixelOf(colors[i]);
  }
};

void readRow(const BitmapHeader& header, const PixelTable& table, const std::uint8_t* from, std::uint32_t* to) {
  const int width = header.size.width;
  switch (header.bitsPerPixel) {
    case 1:
      for (int x = 0; x < width; ++x) to[x] = table.pixels[from[x / 8] >> (7 - x % 8) & 1];
      break;
    case 4:
      for (int x = 0; x < width; ++x) to[x] = table.pixels[x % 2 == 0 ? from[x / 2] >> 4 : from[x / 2] & 15];
      break;
    case 8:
      for (int x = 0; x < width; ++x) to[x] = table.pixels[from[x]];
      break;
    case 24:
      for (int x = 0; x < width; ++x, from += 3) to[x] = 0xFF000000u | from[0] | from[1] << 8 | from[2] << 16;
      break;
    default:
      for (int x = 0; x < width; ++x, from += header.bitsPerPixel / 8) {
        const std::uint32_t low = from[0] | std::uint32_t(from[1]) << 8;
        const std::uint32_t pixel =
            header.bitsPerPixel == 16 ? low : low | from[2] << 16 | std::uint32_t(from[3]) << 24;
        const auto& masks = header.masks;
        to[x] = pixelOf({channel(pixel, masks[0]), channel(pixel, masks[1]), channel(pixel, masks[2]),
                         masks[3] ? channel(pixel, masks[3]) : std::uint8_t(255)});
      }
  }
}

// Some programs name an alpha channel and leave it empty.
bool alphaIsEmpty(const BitmapHeader& header, Bytes rows) {
  ByteReader reader(rows);
  std::uint32_t all = 0;
  for (std::int64_t i = std::int64_t(header.size.width) * header.size.height; i > 0 && reader.good(); --i) {
    all |= header.bitsPerPixel == 16 ? reader.u16() : reader.u32();
  }
  return (all & header.masks[3]) == 0;
}

// Header and room for the rows; the last one comes first.
struct Packer {
  ByteWriter writer;
  std::size_t rowBytes;
  std::size_t rowsEnd = 0;

  Packer(Size size, int bitsPerPixel, std::size_t colors, double dotsPerInchX, double dotsPerInchY)
      : rowBytes((std::size_t(size.width) * std::size_t(bitsPerPixel) + 31) / 32 * 4) {
    writer.u32(40);
    writer.i32(size.width);
    writer.i32(size.height);
    writer.u16(1);
    writer.u16(std::uint16_t(bitsPerPixel));
    writer.u32(Plain);
    writer.u32(std::uint32_t(rowBytes * std::size_t(size.height)));
    writer.i32(int(dotsPerInchX * 39.37));
    writer.i32(int(dotsPerInchY * 39.37));
    writer.u32(std::uint32_t(colors));
    writer.u32(0);
  }
  void makeRoom(int rows) {
    rowsEnd = writer.bytes.size() + rowBytes * std::size_t(rows);
    writer.bytes.resize(rowsEnd);
  }
  std::uint8_t* row(int y) { return writer.bytes.data() + rowsEnd - rowBytes * std::size_t(y + 1); }
};

}  // namespace

std::optional<BitmapHeader> readBitmapHeader(Bytes bitmap) {
  ByteReader reader(bitmap);
  BitmapHeader header;
  const std::size_t headerBytes = reader.u32();
  if (headerBytes < OldestHeader || headerBytes > bitmap.size()) return std::nullopt;
  std::uint32_t colorsUsed = 0;
  if (headerBytes == OldestHeader) {
    header.size = {reader.u16(), reader.u16()};
    reader.skip(2);
    header.bitsPerPixel = reader.u16();
    header.colorBytes = 3;
  } else {
    const std::int32_t width = reader.i32(), height = reader.i32();
    if (height == INT32_MIN) return std::nullopt;
    header.size = {width, std::abs(height)};
    header.topDown = height < 0;
    reader.skip(2);
    header.bitsPerPixel = reader.u16();
    header.compression = reader.u32();
    reader.skip(4);
    header.perMeterX = reader.i32();
    header.perMeterY = reader.i32();
    colorsUsed = reader.u32();
  }
  const std::int64_t pixels = std::int64_t(header.size.width) * header.size.height;
  if (!reader.good() || header.size.width < 1 || header.size.height < 1 || pixels > Image::MaxImagePixels ||
      !known(header)) {
    return std::nullopt;
  }

  header.colorsAt = headerBytes;
  if (header.compression == Masks || header.compression == AlphaMasks) {
    reader.seek(40);
    const bool alpha = headerBytes >= 56 || header.compression == AlphaMasks;
    for (int i = 0; i < 3 + int(alpha); ++i) header.masks[std::size_t(i)] = reader.u32();
    if (!reader.good()) return std::nullopt;
    header.colorsAt = std::max(headerBytes, reader.position());
  } else if (header.bitsPerPixel == 16) {
    header.masks = {0x7C00, 0x03E0, 0x001F, 0};
  } else if (header.bitsPerPixel == 32) {
    header.masks = {0xFF0000, 0xFF00, 0xFF, 0};
  }
  const std::size_t most = header.bitsPerPixel <= 8 ? std::size_t(1) << header.bitsPerPixel : 0;
  header.colors = colorsUsed == 0 ? most : most == 0 ? colorsUsed : std::min<std::size_t>(colorsUsed, most);
  header.rowsAt = header.colorsAt + header.colors * header.colorBytes;
  return header;
}

std::vector<Color> readBitmapColors(Bytes bitmap, const BitmapHeader& header) {
  std::vector<Color> colors;
  ByteReader reader(bitmap, header.colorsAt);
  for (std::size_t i = 0; i < header.colors && reader.left() >= header.colorBytes; ++i) {
    const std::uint8_t blue = reader.u8(), green = reader.u8(), red = reader.u8();
    if (header.colorBytes == 4) reader.skip(1);
    colors.push_back({red, green, blue});
  }
  return colors;
}

std::optional<Image> readBitmapRows(const BitmapHeader& header, std::span<const Color> colors, Bytes rows) {
  const int width = header.size.width, height = header.size.height;
  BitmapHeader plain = header;
  std::vector<std::uint8_t> numbers;
  std::size_t rowBytes = header.rowBytes();
  if (header.compression == Runs8 || header.compression == Runs4) {
    auto unpacked = unpackRuns(header, rows);
    if (!unpacked) return std::nullopt;
    numbers = std::move(*unpacked);
    rows = numbers;
    rowBytes = std::size_t(width);
    plain.bitsPerPixel = 8;
    plain.topDown = true;
  }
  // The last row may lack its padding.
  const std::size_t used = (std::size_t(width) * std::size_t(plain.bitsPerPixel) + 7) / 8;
  if (rows.size() < rowBytes * std::size_t(height - 1) + used) return std::nullopt;
  if (plain.masks[3] != 0 && alphaIsEmpty(plain, rows)) plain.masks[3] = 0;

  const auto stored = [&](int y) { return rows.data() + rowBytes * std::size_t(plain.topDown ? y : height - 1 - y); };
  const bool blackAndWhite = plain.bitsPerPixel == 1 && colors.size() == 2 &&
                             ((colors[0] == Black && colors[1] == White) || (colors[0] == White && colors[1] == Black));
  Image picture = Image::create(width, height, blackAndWhite ? 1 : 32);
  if (picture.isNull()) return std::nullopt;
  const PixelTable table(colors);
  for (int y = 0; y < height; ++y) {
    if (blackAndWhite) {
      const std::uint8_t turned = colors[0] == White ? 0xFF : 0;
      std::transform(stored(y), stored(y) + used, picture.row(y), [&](std::uint8_t b) { return b ^ turned; });
      if (width % 8 != 0) picture.row(y)[used - 1] &= std::uint8_t(0xFF00 >> width % 8);
    } else {
      readRow(plain, table, stored(y), picture.pixels(y));
    }
  }
  return picture;
}

std::vector<std::uint8_t> packBitmap(const Image& picture, bool alpha, double dotsPerInchX, double dotsPerInchY) {
  Packer packer(picture.size(), alpha ? 32 : 24, 0, dotsPerInchX, dotsPerInchY);
  if (alpha) {
    // A longer header names an alpha channel; what follows the masks leaves the colors as they are.
    constexpr std::uint32_t LongHeader = 108, UsualColors = 0x73524742;
    packer.writer.set(0, LongHeader);
    packer.writer.set(16, std::uint32_t(Masks));
    for (const std::uint32_t mask : {0xFF0000u, 0xFF00u, 0xFFu, 0xFF000000u, UsualColors}) packer.writer.u32(mask);
    packer.writer.bytes.resize(LongHeader);
  }
  packer.makeRoom(picture.height());
  for (int y = 0; y < picture.height(); ++y) {
    std::uint8_t* to = packer.row(y);
    for (int x = 0; x < picture.width(); ++x) {
      const Color color = picture.color(x, y);
      *to++ = color.blue;
      *to++ = color.green;
      *to++ = color.red;
      if (alpha) *to++ = color.alpha;
    }
  }
  return std::move(packer.writer.bytes);
}

std::vector<std::uint8_t> packBitmap(const IndexedImage& picture, int bitsPerPixel, double dotsPerInchX,
                                     double dotsPerInchY) {
  const std::size_t colors = std::min(picture.colors.size(), std::size_t(1) << bitsPerPixel);
  Packer packer(picture.size, bitsPerPixel, colors, dotsPerInchX, dotsPerInchY);
  for (std::size_t i = 0; i < colors; ++i) {
    const Color color = picture.colors[i];
    for (const std::uint8_t value : {color.blue, color.green, color.red, std::uint8_t(0)}) packer.writer.u8(value);
  }
  packer.makeRoom(picture.size.height);
  for (int y = 0; y < picture.size.height; ++y) picture.packRow(y, bitsPerPixel, packer.row(y));
  return std::move(packer.writer.bytes);
}

}  // namespace fv
