#include <tiffio.h>

#include <algorithm>
#include <array>
#include <memory>

#include "platform/graphics/formats/color_profiles.h"
#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

// A file in memory that the library reads or writes.
struct Memory {
  const Bytes* read = nullptr;
  std::vector<std::uint8_t> written;
  std::uint64_t position = 0;

  std::uint64_t size() const { return read ? read->size() : written.size(); }

  static Memory& of(thandle_t handle) { return *static_cast<Memory*>(handle); }
  static tmsize_t get(thandle_t handle, void* to, tmsize_t count) {
    Memory& memory = of(handle);
    const std::uint8_t* start = memory.read ? memory.read->data() : memory.written.data();
    const std::uint64_t left = memory.size() - std::min(memory.size(), memory.position);
    const std::uint64_t taken = std::min<std::uint64_t>(std::uint64_t(count), left);
    std::copy_n(start + memory.position, taken, static_cast<std::uint8_t*>(to));
    memory.position += taken;
    return tmsize_t(taken);
  }
  static tmsize_t put(thandle_t handle, void* from, tmsize_t count) {
    Memory& memory = of(handle);
    if (memory.read) return 0;
    const std::uint64_t end = memory.position + std::uint64_t(count);
    if (end > memory.written.size()) memory.written.resize(end);
    std::copy_n(static_cast<std::uint8_t*>(from), count, memory.written.begin() + std::int64_t(memory.position));
    memory.position = end;
    return count;
  }
  static toff_t seek(thandle_t handle, toff_t offset, int from) {
    Memory& memory = of(handle);
    memory.position = offset + (from == SEEK_SET ? 0 : from == SEEK_CUR ? memory.position : memory.size());
    return memory.position;
  }
  static toff_t sizeOf(thandle_t handle) { return of(handle).size(); }
  static int close(thandle_t) { return 0; }
};

using Tiff = std::unique_ptr<TIFF, void (*)(TIFF*)>;

constexpr tmsize_t MostMemory = tmsize_t(1) << 30;

Tiff open(Memory& memory, const char* mode) {
  const auto quiet = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
  TIFFOpenOptions* options = TIFFOpenOptionsAlloc();
  TIFFOpenOptionsSetErrorHandlerExtR(options, quiet, nullptr);
  TIFFOpenOptionsSetWarningHandlerExtR(options, quiet, nullptr);
  TIFFOpenOptionsSetMaxSingleMemAlloc(options, MostMemory);
  TIFF* tiff = TIFFClientOpenExt("", mode, &memory, Memory::get, Memory::put, Memory::seek, Memory::close,
                                 Memory::sizeOf, nullptr, nullptr, options);
  TIFFOpenOptionsFree(options);
  return Tiff(tiff, TIFFClose);
}

template <class T>
T field(TIFF* tiff, std::uint32_t tag) {
  T value{};
  TIFFGetFieldDefaulted(tiff, tag, &value);
  return value;
}

// As it is stored, which may be on its side.
Image imageFor(TIFF* tiff, int bits) {
  return {int(field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH)), int(field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH)),
          bits};
}
int orientationOf(TIFF* tiff) { return field<std::uint16_t>(tiff, TIFFTAG_ORIENTATION); }

// Scans of text pages and plans are kept at 1 bit, since 32 would take much more memory.
bool staysBlackAndWhite(TIFF* tiff) {
  const int kind = field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC);
  return field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL) * field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE) == 1 &&
         orientationOf(tiff) == ORIENTATION_TOPLEFT && !TIFFIsTiled(tiff) &&
         (kind == PHOTOMETRIC_MINISBLACK || kind == PHOTOMETRIC_MINISWHITE);
}

bool fitsIntoMemory(TIFF* tiff, std::size_t fileBytes) {
  constexpr int RowsOfFax = 8 * 20'000;  // a blank row takes a bit
  const std::int64_t width = field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH),
                     height = field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH);
  // Two colors take little memory; twice as many pixels still don't take too much time.
  if (staysBlackAndWhite(tiff)) return canHold(fileBytes, RowsOfFax, (width + 1) / 2, height);
  if (!canHold(fileBytes, RowsOfFax, width, height, orientationOf(tiff) > 1 ? 2 : 1)) return false;
  // Strips and tiles are unpacked whole. Of a scan that is not packed one may be the whole file, of others what the
  // picture leaves of the memory.
  const tmsize_t block = TIFFIsTiled(tiff) ? TIFFTileSize(tiff) : TIFFStripSize(tiff);
  return block <= std::max(MostMemory - width * height * 4, std::int64_t(fileBytes));
}

PictureInfo infoOf(TIFF* tiff) {
  PictureInfo info;
  info.size = {int(field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH)),
               int(field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH))};
  const int samples = field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL);
  info.bitsPerPixel = samples * field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE);
  // Masks and spot colors lie behind the four inks.
  info.separated = field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_SEPARATED && samples >= 4;
  const int unit = field<std::uint16_t>(tiff, TIFFTAG_RESOLUTIONUNIT);
  const double inch = unit == RESUNIT_INCH ? 1 : unit == RESUNIT_CENTIMETER ? 2.54 : 0;
  info.dotsPerInchX = double(field<float>(tiff, TIFFTAG_XRESOLUTION)) * inch;
  info.dotsPerInchY = double(field<float>(tiff, TIFFTAG_YRESOLUTION)) * inch;
  const int orientation = orientationOf(tiff);
  if (orientation >= ORIENTATION_LEFTTOP && orientation <= ORIENTATION_LEFTBOT) {
    info.size = {info.size.height, info.size.width};
    std::swap(info.dotsPerInchX, info.dotsPerInchY);
  }
  return info;
}

std::optional<Image> readBits(TIFF* tiff) {
  const bool zeroIsWhite = field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_MINISWHITE;
  Image image = imageFor(tiff, 1);
  if (TIFFScanlineSize(tiff) > image.stride()) return std::nullopt;
  for (int y = 0; y < image.height(); ++y) {
    std::uint8_t* row = image.row(y);
    if (TIFFReadScanline(tiff, row, std::uint32_t(y)) != 1) return std::nullopt;
    const int used = (image.width() + 7) / 8;
    if (zeroIsWhite) std::transform(row, row + used, row, [](std::uint8_t bits) { return std::uint8_t(~bits); });
    if (image.width() % 8 != 0) row[used - 1] &= std::uint8_t(0xFF00 >> image.width() % 8);
  }
  return image;
}

Bytes profileOf(TIFF* tiff) {
  std::uint32_t length = 0;
  void* profile = nullptr;
  if (!TIFFGetField(tiff, TIFFTAG_ICCPROFILE, &length, &profile)) return {};
  return {static_cast<const std::uint8_t*>(profile), length};
}

// The library gives red in the lowest byte.
void exchangeRedAndBlue(Image& image) {
  for (int y = 0; y < image.height(); ++y) {
    std::uint32_t* pixels = image.pixels(y);
    for (int x = 0; x < image.width(); ++x) {
      const std::uint32_t pixel = pixels[x];
      pixels[x] = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    }
  }
}

std::optional<Image> readColors(TIFF* tiff, bool separated) {
  const int orientation = orientationOf(tiff);
  Image image = imageFor(tiff, 32);
  // Asked for the orientation that they have, the rows come as they are stored.
  if (TIFFReadRGBAImageOriented(tiff, std::uint32_t(image.width()), std::uint32_t(image.height()), image.pixels(0),
                                orientation, 1) != 1) {
    return std::nullopt;
  }
  exchangeRedAndBlue(image);
  const Bytes profile = profileOf(tiff);
  if (!separated && !isStandardProfile(profile)) toStandardColors(image, profile);
  return orientation > 1 ? upright(image, orientation) : std::move(image);
}

// The library mixes colors of inks with 8 bits alone.
std::optional<Image> mixedInks(Bytes file) {
  constexpr int Black = 3;
  std::optional<Image> mixed = readInkOfTiff(file, Black);
  for (int ink = 0; ink < Black && mixed; ++ink) {
    const std::optional<Image> gray = readInkOfTiff(file, ink);
    if (!gray) return std::nullopt;
    const int shift = 16 - 8 * ink;  // cyan takes away red, magenta green, yellow blue
    for (int y = 0; y < mixed->height(); ++y) {
      std::uint32_t* const pixels = mixed->pixels(y);
      const std::uint32_t* const light = gray->pixels(y);
      for (int x = 0; x < mixed->width(); ++x) {
        const std::uint32_t left = (pixels[x] >> shift & 255) * (light[x] & 255) / 255;
        pixels[x] = (pixels[x] & ~(255u << shift)) | left << shift;
      }
    }
  }
  return mixed;
}

}  // namespace

std::optional<Picture> readTiff(Bytes file, Extent extent) {
  Memory memory;
  memory.read = &file;
  const Tiff tiff = open(memory, "rm");
  if (!tiff || !fitsIntoMemory(tiff.get(), file.size())) return std::nullopt;
  Picture picture;
  const PictureInfo& info = picture.info = infoOf(tiff.get());
  if (extent == Extent::Info) return picture;
  const bool hasFineInks = info.separated && field<std::uint16_t>(tiff.get(), TIFFTAG_BITSPERSAMPLE) == 16;
  std::optional<Image> image = hasFineInks                      ? mixedInks(file)
                               : staysBlackAndWhite(tiff.get()) ? readBits(tiff.get())
                                                                : readColors(tiff.get(), info.separated);
  if (!image) return std::nullopt;
  picture.frames.push_back({std::move(*image), 0});
  return picture;
}

std::optional<Image> readInkOfTiff(Bytes file, int ink) {
  Memory memory;
  memory.read = &file;
  const Tiff tiff = open(memory, "rm");
  const std::optional<Picture> picture = tiff ? readTiff(file, Extent::Info) : std::nullopt;
  const std::size_t samples = tiff ? field<std::uint16_t>(tiff.get(), TIFFTAG_SAMPLESPERPIXEL) : 0;
  const std::size_t bytes = tiff ? field<std::uint16_t>(tiff.get(), TIFFTAG_BITSPERSAMPLE) / 8 : 0;
  if (!picture || !picture->info.separated || bytes < 1 || bytes > 2 || TIFFIsTiled(tiff.get())) return std::nullopt;
  const bool apart = field<std::uint16_t>(tiff.get(), TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
  Image image = imageFor(tiff.get(), 32);
  std::vector<std::uint8_t> row(std::size_t(TIFFScanlineSize(tiff.get())));
  const std::size_t step = apart ? bytes : samples * bytes;
  const std::size_t first = (apart ? 0 : std::size_t(ink) * bytes) + bytes - 1;  // the high byte comes last
  if (row.size() < std::size_t(image.width()) * step) return std::nullopt;
  for (int y = 0; y < image.height(); ++y) {
    if (TIFFReadScanline(tiff.get(), row.data(), std::uint32_t(y), std::uint16_t(apart ? ink : 0)) != 1) {
      return std::nullopt;
    }
    std::uint32_t* pixels = image.pixels(y);
    for (int x = 0; x < image.width(); ++x) {
      pixels[x] = 0xFF000000 | 0x010101u * std::uint32_t(255 - row[first + std::size_t(x) * step]);
    }
  }
  const int orientation = orientationOf(tiff.get());
  return orientation > 1 ? upright(image, orientation) : std::move(image);
}

static void writePalette(TIFF* tiff, const std::vector<Color>& colors, int bits) {
  std::array<std::vector<std::uint16_t>, 3> channels;
  for (auto& channel : channels) channel.resize(std::size_t(1) << bits);
  for (std::size_t i = 0; i < colors.size(); ++i) {
    channels[0][i] = std::uint16_t(colors[i].red * 257);
    channels[1][i] = std::uint16_t(colors[i].green * 257);
    channels[2][i] = std::uint16_t(colors[i].blue * 257);
  }
  TIFFSetField(tiff, TIFFTAG_COLORMAP, channels[0].data(), channels[1].data(), channels[2].data());
}

std::vector<std::uint8_t> writeTiff(const Image& picture, const PictureOptions& options) {
  const int bits = options.bitsPerPixel <= 1   ? 1
                   : options.bitsPerPixel <= 4 ? 4
                   : options.bitsPerPixel <= 8 ? 8
                                               : options.bitsPerPixel;
  const bool alpha = bits == 32, few = bits <= 8;
  const int samples = few ? 1 : alpha ? 4 : 3;
  const Image shown = alpha ? picture : flattened(picture, White);
  const IndexedImage numbers = few ? indexedFor(shown, options) : IndexedImage();
  const bool blackAndWhite = bits == 1 && numbers.colors == std::vector{Black, White};

  Memory memory;
  Tiff tiff = open(memory, "w");
  if (!tiff) return {};
  TIFF* file = tiff.get();
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, picture.width());
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, picture.height());
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, few ? bits : 8);
  TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, samples);
  TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC,
               !few            ? PHOTOMETRIC_RGB
               : blackAndWhite ? PHOTOMETRIC_MINISBLACK
                               : PHOTOMETRIC_PALETTE);
  TIFFSetField(file, TIFFTAG_COMPRESSION, few ? COMPRESSION_PACKBITS : COMPRESSION_LZW);
  TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(file, 0));
  if (alpha) {
    const std::uint16_t kind = EXTRASAMPLE_ASSOCALPHA;
    TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &kind);
  }
  if (options.dotsPerInchX > 0) {
    TIFFSetField(file, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    TIFFSetField(file, TIFFTAG_XRESOLUTION, options.dotsPerInchX);
    TIFFSetField(file, TIFFTAG_YRESOLUTION, options.dotsPerInchY);
  }
  if (few && !blackAndWhite) writePalette(file, numbers.colors, bits);
  std::vector<std::uint8_t> row(std::size_t(picture.width()) * std::size_t(samples) + 1);
  for (int y = 0; y < picture.height(); ++y) {
    std::uint8_t* to = row.data();
    if (few) numbers.packRow(y, bits, to);
    for (int x = 0; x < picture.width() && !few; ++x) {
      const std::uint32_t pixel = shown.bits() == 1 ? pixelOf(shown.color(x, y)) : shown.pixels(y)[x];
      for (const int shift : {16, 8, 0}) *to++ = std::uint8_t(pixel >> shift);
      if (alpha) *to++ = std::uint8_t(pixel >> 24);
    }
    if (TIFFWriteScanline(file, row.data(), std::uint32_t(y)) != 1) return {};
  }
  const bool good = TIFFFlush(file) == 1;
  tiff.reset();
  return good ? std::move(memory.written) : std::vector<std::uint8_t>();
}

}  // namespace fv
