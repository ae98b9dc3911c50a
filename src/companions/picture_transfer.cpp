#include "companions/picture_transfer.h"

#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "shared/inches.h"

namespace fv::companions {

static bool isSeeThrough(const Image& image) {
  if (image.bits() != 32) return false;
  for (int y = 0; y < image.height(); ++y) {
    const std::uint32_t* row = image.pixels(y);
    for (int x = 0; x < image.width(); ++x)
      if (row[x] >> 24 != 0xFF) return true;
  }
  return false;
}

static std::vector<std::uint8_t> bitmapFile(const LoadedPicture& picture) {
  const auto resolution = [](int pixels, int length) {
    return length > 0 ? double(pixels) * HundredthsPerInch / length : 0;
  };
  return writePicture(picture.image, {.format = PictureFormat::Bmp,
                                      .bitsPerPixel = isSeeThrough(picture.image) ? 32 : 24,
                                      .palette = {},
                                      .dotsPerInchX = resolution(picture.image.width(), picture.size.width),
                                      .dotsPerInchY = resolution(picture.image.height(), picture.size.height)});
}

Metafile oldMetafile(const Metafile& drawing) {
  return drawing.kind == MetafileKind::Enhanced ? windowsMetafile(drawing) : drawing;
}

DataObject pictureData(const LoadedPicture& picture) {
  DataObject data;
  if (picture.drawing) {
    data.add(formats::Metafile, writeMetafile(oldMetafile(*picture.drawing)));
  } else if (!picture.image.isNull()) {
    data.add(formats::Bitmap, [picture] { return bitmapFile(picture); });
  }
  return data;
}

}  // namespace fv::companions
