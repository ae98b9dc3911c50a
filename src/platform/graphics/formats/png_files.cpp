#include <png.h>

#include <csetjmp>

#include "platform/graphics/formats/color_profiles.h"
#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

void jumpBack(png_structp png, png_const_charp) { png_longjmp(png, 1); }
void ignore(png_structp, png_const_charp) {}

struct Reading {
  ByteReader file;
  png_structp png;
  png_infop info;
  Picture picture;
  Image image;
  std::vector<png_bytep> rows;

  explicit Reading(Bytes bytes)
      : file(bytes), png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, jumpBack, ignore)) {
    info = png_create_info_struct(png);
    png_set_read_fn(png, this, take);
  }
  ~Reading() { png_destroy_read_struct(&png, &info, nullptr); }

  static void take(png_structp png, png_bytep to, std::size_t count) {
    const Bytes bytes = static_cast<Reading*>(png_get_io_ptr(png))->file.take(count);
    if (bytes.size() != count) png_error(png, "cut short");
    std::copy(bytes.begin(), bytes.end(), to);
  }
};

// The library leaves these by a jump, so nothing that they make themselves may need an end.
bool readHead(Reading& reading, std::size_t fileBytes) {
  if (setjmp(png_jmpbuf(reading.png))) return false;
  png_read_info(reading.png, reading.info);
  PictureInfo& info = reading.picture.info;
  const png_uint_32 width = png_get_image_width(reading.png, reading.info);
  const png_uint_32 height = png_get_image_height(reading.png, reading.info);
  if (!canHold(fileBytes, 1032 * 8, width, height)) return false;
  info.size = {int(width), int(height)};
  info.bitsPerPixel = png_get_bit_depth(reading.png, reading.info) * png_get_channels(reading.png, reading.info);
  info.dotsPerInchX = png_get_x_pixels_per_meter(reading.png, reading.info) * 0.0254;
  info.dotsPerInchY = png_get_y_pixels_per_meter(reading.png, reading.info) * 0.0254;
  png_colorp colors = nullptr;
  int count = 0;
  if (png_get_PLTE(reading.png, reading.info, &colors, &count) && info.bitsPerPixel <= 8) {
    for (int i = 0; i < count; ++i) reading.picture.palette.push_back({colors[i].red, colors[i].green, colors[i].blue});
  }
  return true;
}

Bytes profileOf(const Reading& reading) {
  png_charp name = nullptr;
  png_bytep profile = nullptr;
  png_uint_32 length = 0;
  int compression = 0;
  const bool found = png_get_iCCP(reading.png, reading.info, &name, &compression, &profile, &length);
  return found ? Bytes(profile, length) : Bytes();
}

bool readRows(Reading& reading) {
  if (setjmp(png_jmpbuf(reading.png))) return false;
  if (reading.image.bits() == 32) {
    png_set_expand(reading.png);
    png_set_strip_16(reading.png);
    png_set_gray_to_rgb(reading.png);
    png_set_bgr(reading.png);
    png_set_add_alpha(reading.png, 0xFF, PNG_FILLER_AFTER);
  }
  png_set_interlace_handling(reading.png);
  png_read_update_info(reading.png, reading.info);
  if (png_get_rowbytes(reading.png, reading.info) > std::size_t(reading.image.stride())) return false;
  png_read_image(reading.png, reading.rows.data());
  png_read_end(reading.png, nullptr);
  return true;
}

struct Writing {
  ByteWriter file;
  png_structp png;
  png_infop info;

  Writing() : png(png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, jumpBack, ignore)) {
    info = png_create_info_struct(png);
    png_set_write_fn(png, this, put, nullptr);
  }
  ~Writing() { png_destroy_write_struct(&png, &info); }

  static void put(png_structp png, png_bytep from, std::size_t count) {
    static_cast<Writing*>(png_get_io_ptr(png))->file.append({from, count});
  }
};

struct Content {
  const PictureOptions& options;
  Size size;
  int depth;  // bits a channel
  int kind;
  std::vector<png_color> colors;
  std::vector<std::uint8_t> pixels;
  std::size_t rowBytes;
};

bool write(Writing& writing, const Content& content) {
  if (setjmp(png_jmpbuf(writing.png))) return false;
  const PictureOptions& options = content.options;
  png_set_IHDR(writing.png, writing.info, png_uint_32(content.size.width), png_uint_32(content.size.height),
               content.depth, content.kind, options.interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE,
               PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  if (!content.colors.empty()) {
    png_set_PLTE(writing.png, writing.info, content.colors.data(), int(content.colors.size()));
  }
  if (options.dotsPerInchX > 0 && options.dotsPerInchY > 0) {
    png_set_pHYs(writing.png, writing.info, png_uint_32(options.dotsPerInchX / 0.0254 + 0.5),
                 png_uint_32(options.dotsPerInchY / 0.0254 + 0.5), PNG_RESOLUTION_METER);
  }
  png_write_info(writing.png, writing.info);
  if (options.quick) png_set_compression_level(writing.png, 1);
  const int passes = png_set_interlace_handling(writing.png);
  for (int pass = 0; pass < passes; ++pass) {
    for (int y = 0; y < content.size.height; ++y) {
      png_write_row(writing.png, content.pixels.data() + content.rowBytes * std::size_t(y));
    }
  }
  png_write_end(writing.png, nullptr);
  return true;
}

}  // namespace

std::optional<Picture> readPng(Bytes file, Extent extent) {
  Reading reading(file);
  if (!readHead(reading, file.size())) return std::nullopt;
  if (extent == Extent::Info) return std::move(reading.picture);
  const Size size = reading.picture.info.size;
  const bool blackAndWhite = reading.picture.info.bitsPerPixel == 1 && reading.picture.palette.empty() &&
                             !png_get_valid(reading.png, reading.info, PNG_INFO_tRNS);
  Image& image = reading.image = Image(size.width, size.height, blackAndWhite ? 1 : 32);
  for (int y = 0; y < size.height; ++y) reading.rows.push_back(image.row(y));
  if (!readRows(reading)) return std::nullopt;
  for (int y = 0; y < size.height && !blackAndWhite; ++y) {
    for (std::uint32_t *pixel = image.pixels(y), *end = pixel + size.width; pixel < end; ++pixel) {
      const std::uint32_t value = *pixel;
      if (value >> 24 == 255) continue;
      *pixel = pixelOf(
          {std::uint8_t(value >> 16), std::uint8_t(value >> 8), std::uint8_t(value), std::uint8_t(value >> 24)});
    }
  }
  if (const Bytes profile = profileOf(reading); !blackAndWhite && !isStandardProfile(profile)) {
    toStandardColors(image, profile);
  }
  reading.picture.frames.push_back({std::move(image), 0});
  return std::move(reading.picture);
}

std::vector<std::uint8_t> writePng(const Image& picture, const PictureOptions& options) {
  const Size size = picture.size();
  Content content{options, size, 8, PNG_COLOR_TYPE_RGB, {}, {}, 0};
  if (options.bitsPerPixel <= 8) {
    const IndexedImage numbers = indexedFor(flattened(picture, White), options);
    const bool plain = numbers.colors == std::vector{Black, White};
    content.depth = options.bitsPerPixel > 4 ? 8 : options.bitsPerPixel > 1 ? 4 : 1;
    content.kind = plain && content.depth == 1 ? PNG_COLOR_TYPE_GRAY : PNG_COLOR_TYPE_PALETTE;
    if (content.kind == PNG_COLOR_TYPE_PALETTE) {
      for (const Color color : numbers.colors) content.colors.push_back({color.red, color.green, color.blue});
    }
    content.rowBytes = (std::size_t(size.width) * std::size_t(content.depth) + 7) / 8;
    content.pixels.resize(content.rowBytes * std::size_t(size.height));
    for (int y = 0; y < size.height; ++y) {
      numbers.packRow(y, content.depth, content.pixels.data() + content.rowBytes * std::size_t(y));
    }
  } else {
    const bool alpha = options.bitsPerPixel == 32;
    const Image opaque = alpha ? Image() : flattened(picture, White);
    const Image& from = alpha ? picture : opaque;
    if (alpha) content.kind = PNG_COLOR_TYPE_RGB_ALPHA;
    content.rowBytes = std::size_t(size.width) * (alpha ? 4 : 3);
    content.pixels.reserve(content.rowBytes * std::size_t(size.height));
    for (int y = 0; y < size.height; ++y) {
      for (int x = 0; x < size.width; ++x) {
        const Color color = from.color(x, y);
        content.pixels.insert(content.pixels.end(), {color.red, color.green, color.blue});
        if (alpha) content.pixels.push_back(color.alpha);
      }
    }
  }
  Writing writing;
  if (!write(writing, content)) return {};
  return std::move(writing.file.bytes);
}

}  // namespace fv
