#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

#include <csetjmp>
#include <cstdlib>
#include <string_view>

#include "platform/graphics/formats/color_profiles.h"
#include "platform/graphics/formats/jpeg_notes.h"
#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

// The library ends the program on errors unless it is led back here.
struct Errors : jpeg_error_mgr {
  std::jmp_buf back;
  Errors() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr codec) { std::longjmp(static_cast<Errors*>(codec->err)->back, 1); };
    output_message = [](j_common_ptr) {};
    emit_message = [](j_common_ptr codec, int level) {
      if (level < 0 && codec->err->msg_code == JWRN_JPEG_EOF && codec->is_decompressor) checkEnd(codec);
    };
  }

  // A file may lack its last mark, but not more than that; the library would make up the rest.
  static void checkEnd(j_common_ptr codec) {
    const auto* jpeg = reinterpret_cast<jpeg_decompress_struct*>(codec);
    const JDIMENSION lastRows = JDIMENSION(jpeg->max_v_samp_factor) * DCTSIZE;
    if (jpeg->output_scanline + lastRows < jpeg->output_height) codec->err->error_exit(codec);
  }
};

struct Reading {
  Errors errors;
  jpeg_progress_mgr progress{};
  jpeg_decompress_struct jpeg{};
  std::vector<std::uint8_t> inks;   // a row of a separated picture
  std::vector<std::uint32_t> line;  // one of a picture that is turned

  Reading() {
    jpeg.err = &errors;
    jpeg_create_decompress(&jpeg);
    progress.progress_monitor = countPasses;
    jpeg.progress = &progress;
  }
  ~Reading() { jpeg_destroy_decompress(&jpeg); }

  // A few bytes make a pass over the whole picture; sound files have about ten.
  static void countPasses(j_common_ptr codec) {
    static constexpr int Most = 100;
    if (reinterpret_cast<jpeg_decompress_struct*>(codec)->input_scan_number > Most) codec->err->error_exit(codec);
  }
};

// Both are left by a jump when the file is damaged, so nothing that they make themselves may need an end.
bool readHead(Reading& reading, Bytes file, PictureInfo& info) {
  if (setjmp(reading.errors.back)) return false;
  jpeg_decompress_struct& jpeg = reading.jpeg;
  jpeg_mem_src(&jpeg, file.data(), file.size());
  jpeg_save_markers(&jpeg, JPEG_APP0 + 1, 0xFFFF);
  jpeg_save_markers(&jpeg, JPEG_APP0 + 2, 0xFFFF);
  if (jpeg_read_header(&jpeg, TRUE) != JPEG_HEADER_OK) return false;
  // One that comes in several passes is kept in memory a second time.
  const int copies = jpeg_has_multiple_scans(&jpeg) ? 2 : 1;
  if (!canHold(file.size(), 32 * 32 * 8, jpeg.image_width, jpeg.image_height, copies)) return false;
  info.size = {int(jpeg.image_width), int(jpeg.image_height)};
  info.bitsPerPixel = jpeg.num_components * 8;
  info.separated = jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK;
  const double inch = jpeg.density_unit == 1 ? 1 : jpeg.density_unit == 2 ? 2.54 : 0;
  info.dotsPerInchX = jpeg.X_density * inch;
  info.dotsPerInchY = jpeg.Y_density * inch;
  return true;
}

// Where the pixels of a file go. Turned on the way, a large photograph is in memory only once.
struct Place {
  std::uint32_t* first;
  std::ptrdiff_t toNextRow, toNextPixel = 1;
};

bool readRows(Reading& reading, Place place, bool separated) {
  if (setjmp(reading.errors.back)) return false;
  jpeg_decompress_struct& jpeg = reading.jpeg;
  jpeg.out_color_space = separated ? JCS_CMYK : JCS_EXT_BGRA;
  jpeg_start_decompress(&jpeg);
  while (jpeg.output_scanline < jpeg.output_height) {
    std::uint32_t* const start = place.first + std::ptrdiff_t(jpeg.output_scanline) * place.toNextRow;
    std::uint32_t* const line = place.toNextPixel == 1 ? start : reading.line.data();
    JSAMPROW row = separated ? reading.inks.data() : reinterpret_cast<JSAMPROW>(line);
    jpeg_read_scanlines(&jpeg, &row, 1);
    for (JDIMENSION x = 0; x < jpeg.output_width && separated; ++x, row += 4) {
      // Programs that write their name into the file store how much ink is missing.
      const auto light = [&](int ink) { return jpeg.saw_Adobe_marker ? row[ink] : 255 - row[ink]; };
      const auto mixed = [&](int ink) { return std::uint8_t(light(ink) * light(3) / 255); };
      line[x] = pixelOf({mixed(0), mixed(1), mixed(2)});
    }
    for (JDIMENSION x = 0; x < jpeg.output_width && line != start; ++x) start[x * place.toNextPixel] = line[x];
  }
  return true;
}

// For a picture that is stored in one of the eight ways in which a camera can be held.
Place placeIn(Image& upright, int orientation) {
  const bool onItsSide = orientation >= 5;
  const bool fromRight = onItsSide ? orientation == 6 || orientation == 7 : orientation == 2 || orientation == 3;
  const bool fromBottom = onItsSide ? orientation >= 7 : orientation == 3 || orientation == 4;
  const std::ptrdiff_t across = fromRight ? -1 : 1, down = fromBottom ? -upright.width() : upright.width();
  std::uint32_t* const corner = upright.pixels(fromBottom ? upright.height() - 1 : 0);
  return {corner + (fromRight ? upright.width() - 1 : 0), onItsSide ? across : down, onItsSide ? down : across};
}

int orientationOf(const jpeg_decompress_struct& jpeg) {
  for (const jpeg_marker_struct* marker = jpeg.marker_list; marker; marker = marker->next) {
    if (const int found = orientationIn({marker->data, marker->data_length})) return found;
  }
  return 1;
}

std::vector<std::uint8_t> profileOf(jpeg_decompress_struct& jpeg) {
  JOCTET* bytes = nullptr;
  unsigned length = 0;
  if (!jpeg_read_icc_profile(&jpeg, &bytes, &length)) return {};
  std::vector<std::uint8_t> profile(bytes, bytes + length);
  std::free(bytes);
  return profile;
}

// Whether other programs make the same pixels of the file. One that does not end as it should is better looked at now.
bool servesAsItIs(const jpeg_decompress_struct& jpeg, Bytes file) {
  constexpr std::array<std::uint8_t, 2> End = {0xFF, 0xD9};
  constexpr std::size_t NotesBehind = 4096;
  const Bytes last = file.last(std::min(file.size(), NotesBehind));
  return jpeg.data_precision == 8 && (jpeg.jpeg_color_space == JCS_YCbCr || jpeg.jpeg_color_space == JCS_GRAYSCALE) &&
         std::search(last.begin(), last.end(), End.begin(), End.end()) != last.end();
}

struct Writing {
  Errors errors;
  jpeg_compress_struct jpeg{};
  unsigned char* file = nullptr;
  unsigned long size = 0;

  Writing() {
    jpeg.err = &errors;
    jpeg_create_compress(&jpeg);
  }
  ~Writing() {
    jpeg_destroy_compress(&jpeg);
    std::free(file);
  }
};

bool hasColors(const Image& picture) {
  const auto isColored = [](std::uint32_t pixel) { return ((pixel ^ pixel >> 8) & 0xFFFF) != 0; };
  for (int y = 0; y < picture.height(); ++y) {
    const std::uint32_t* const row = picture.pixels(y);
    if (std::any_of(row, row + picture.width(), isColored)) return true;
  }
  return false;
}

bool write(Writing& writing, const Image& picture, const PictureOptions& options) {
  if (setjmp(writing.errors.back)) return false;
  jpeg_compress_struct& jpeg = writing.jpeg;
  jpeg_mem_dest(&jpeg, &writing.file, &writing.size);
  jpeg.image_width = JDIMENSION(picture.width());
  jpeg.image_height = JDIMENSION(picture.height());
  jpeg.input_components = 4;
  jpeg.in_color_space = JCS_EXT_BGRX;
  jpeg_set_defaults(&jpeg);
  if (!hasColors(picture)) jpeg_set_colorspace(&jpeg, JCS_GRAYSCALE);  // a press takes black ink alone for it
  jpeg_set_quality(&jpeg, options.quality, TRUE);
  if (options.interlaced) jpeg_simple_progression(&jpeg);
  if (options.dotsPerInchX > 0) {
    jpeg.density_unit = 1;
    jpeg.X_density = UINT16(options.dotsPerInchX + 0.5);
    jpeg.Y_density = UINT16(options.dotsPerInchY + 0.5);
  }
  jpeg_start_compress(&jpeg, TRUE);
  while (jpeg.next_scanline < jpeg.image_height) {
    JSAMPROW row = const_cast<JSAMPROW>(picture.row(int(jpeg.next_scanline)));
    jpeg_write_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_compress(&jpeg);
  return true;
}

}  // namespace

std::optional<Picture> readJpeg(Bytes file, Extent extent) { return readJpegPart(file, extent, 8); }

std::optional<Picture> readJpegPart(Bytes file, Extent extent, int eighths) {
  Reading reading;
  Picture picture;
  if (!readHead(reading, file, picture.info)) return std::nullopt;
  const Size size = picture.info.size;
  const int orientation = orientationOf(reading.jpeg);
  const bool onItsSide = orientation >= 5;
  if (onItsSide) {
    picture.info.size = {size.height, size.width};
    std::swap(picture.info.dotsPerInchX, picture.info.dotsPerInchY);
  }
  if (extent == Extent::Info) return picture;
  const std::vector<std::uint8_t> profile = profileOf(reading.jpeg);
  const bool standard = isStandardProfile(profile);
  const bool whole = eighths == 8;
  if (whole && standard && orientation <= 1 && servesAsItIs(reading.jpeg, file)) {
    // PDF files take it over as it is, and nobody is to read there where a photo was taken.
    auto kept = std::make_shared<const std::vector<std::uint8_t>>(withoutCameraNotes(file));
    picture.frames.push_back({Image::ofJpeg(size, std::move(kept)), 0});
    return picture;
  }
  reading.jpeg.scale_num = unsigned(eighths);
  reading.jpeg.scale_denom = 8;
  jpeg_calc_output_dimensions(&reading.jpeg);
  const int width = int(reading.jpeg.output_width), height = int(reading.jpeg.output_height);
  Image image(onItsSide ? height : width, onItsSide ? width : height, 32);
  if (picture.info.separated) reading.inks.resize(std::size_t(width) * 4);
  reading.line.resize(std::size_t(width));
  if (!readRows(reading, placeIn(image, orientation), picture.info.separated)) return std::nullopt;
  if (!standard) toStandardColors(image, profile);
  picture.frames.push_back({std::move(image), 0});
  return picture;
}

void unpackJpeg(Bytes file, Size size, std::uint32_t* pixels) {
  Reading reading;
  PictureInfo info;
  if (readHead(reading, file, info) && info.size == size) readRows(reading, {pixels, size.width}, false);
}

std::vector<std::uint8_t> writeJpeg(const Image& picture, const PictureOptions& options) {
  Image opaque;  // only when it is another one: a photograph is large
  if (picture.bits() == 1) {
    opaque = withPalette(picture, {Black, White}, false);
  } else if (hasClearParts(picture)) {
    opaque = flattened(picture, White);
  }
  Writing writing;
  if (!write(writing, opaque.isNull() ? picture : opaque, options)) return {};
  return {writing.file, writing.file + writing.size};
}

}  // namespace fv
