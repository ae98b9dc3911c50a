/*
 * Gets thumbnails and whole pictures out of Photo CD images by handing their bytes to an outside
 * program that returns PNG. A thumbnail takes only the start of the file, while
 * ConvertPhotoCdImage gets all the bytes from its caller. When fewer colors are wanted, the PNG is
 * read back and written again with a palette.
 */
#include "exchange/pictures/photo_cd_images.h"

#include "platform/desktop/outside_programs.h"
#include "platform/files/folders.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/paper/paper_surface.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/session.h"

namespace fv {

static constexpr std::size_t Sector = 2048;
// In bytes these are 49152 and 788480.
static constexpr std::size_t SmallestEnds = 24 * Sector, UsualEnds = 385 * Sector;  // the sizes up to there

PhotoCdOptions& lastPhotoCdOptions() { return session().part<PhotoCdOptions>(); }

// Each step doubles both sides: 1 gives 192 by 128, 3 gives 768 by 512, 5 gives 3072 by 2048.
Size photoSize(int resolution) { return {96 << resolution, 64 << resolution}; }

// Behind the usual size stand the details of the two larger ones, or nothing.
int photoSizesIn(const std::string& image) {
  static constexpr int Larger = 2;
  const std::optional<FileInfo> file = fileInfo(image);
  if (!file || file->folder) return 0;
  // A file of exactly 788480 bytes has three sizes, one byte more makes it five.
  return file->size > UsualEnds ? UsualPhotoSize + Larger : UsualPhotoSize;
}

// A disc is slow: only the beginning of the file is read.
std::optional<Image> photoThumbnail(const std::string& image) {
  std::vector<std::uint8_t> start(SmallestEnds);
  File file;
  std::size_t count = 0;
  if (openFile(image, FileAccess::Read, file) != FileError::None || readFile(file, start, count) != FileError::None)
    return std::nullopt;
  // Size 1 is the one that lies within SmallestEnds. Only the bytes really read are passed on, as
  // the file may be shorter than the buffer.
  const auto png = runOutside(OutsideTask::PhotoCdToPng, Bytes(start).first(count), "pcd", 1);
  std::optional<Picture> picture = png ? readPicture(*png) : std::nullopt;
  return picture && !picture->frames.empty() ? std::optional(std::move(picture->frames[0].image)) : std::nullopt;
}

// The picture is taken by value because its pixels are overwritten. Entry n of the palette is gray
// n, so each gray pixel finds its exact color.
static std::vector<std::uint8_t> writtenInGray(Image picture) {
  std::vector<Color> grays;
  for (int gray = 0; gray < 256; ++gray) grays.push_back({std::uint8_t(gray), std::uint8_t(gray), std::uint8_t(gray)});
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x) picture.setColor(x, y, grayOf(picture.color(x, y)));
  return writePicture(picture, {.format = PictureFormat::Png, .bitsPerPixel = 8, .palette = grays});
}

// Starts at the wanted size, or at 3 when none is given, and goes down until one converts, so a
// wish for 5 may end as 4. The result is empty only when no size converts.
std::vector<std::uint8_t> ConvertPhotoCdImage(Bytes image, const PhotoCdOptions& options) {
  std::optional<std::vector<std::uint8_t>> png;
  // Some discs lack the largest size.
  for (int size = options.resolution > 0 ? options.resolution : UsualPhotoSize; !png && size > 0; --size)
    png = runOutside(OutsideTask::PhotoCdToPng, image, "pcd", size);
  if (!png) return {};
  const bool isReduced = options.colors != PhotoColors::Usual && options.colors != PhotoColors::TrueColor;
  const std::optional<Picture> picture = isReduced ? readPicture(*png) : std::nullopt;
  // Usual and true color return the PNG as it came, and so does one that cannot be read back.
  if (!picture || picture->frames.empty()) return *png;
  const Image& whole = picture->frames[0].image;
  if (options.colors == PhotoColors::GrayScale) return writtenInGray(whole);
  // Sixteen colors are still written with 8 bits per pixel; only the palette is shorter.
  const std::vector<Color> palette = choosePalette(whole, options.colors == PhotoColors::Colors16 ? 16 : 256);
  return writePicture(withPalette(whole, palette),
                      {.format = PictureFormat::Png, .bitsPerPixel = 8, .palette = palette});
}

}  // namespace fv
