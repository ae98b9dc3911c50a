#include "exchange/pictures/picture_previews.h"

#include "drawing/pictures/picture_cache.h"
#include "exchange/files/file_preview.h"
#include "exchange/pictures/picture_files.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/pixels/image_operations.h"

namespace fv {

static Size sizeOf(const PictureSource& source) {
  if (!source.metafile) return source.bitmap.size();
  const Size size = source.metafile->physicalSize();
  const Rect& bounds = source.metafile->bounds;
  return size.width > 0 && size.height > 0 ? size : Size{bounds.width(), bounds.height()};
}

Image pictureOnWhite(const PictureSource& source, Size size) {
  if (!source.metafile) return flattened(scaled(source.bitmap, size), White);
  Image image(size.width, size.height, 32);
  image.fill(White);
  playMetafile(*makeImageSurface(image), *source.metafile, RectF(0, 0, size.width, size.height));
  return image;
}

Image shapeOf(const Metafile& drawing, Size size) {
  Image drawn(size.width, size.height, 32), shape(size.width, size.height, 1);
  playMetafile(*makeImageSurface(drawn), drawing, RectF(0, 0, size.width, size.height));
  for (int y = 0; y < size.height; ++y) {
    for (int x = 0; x < size.width; ++x) shape.setBit(x, y, drawn.pixels(y)[x] >> 24 == 0);
  }
  return shape;
}

Image withShape(const Image& picture, const Image& shape) {
  Image shaped = picture;
  for (int y = 0; y < shaped.height(); ++y) {
    for (int x = 0; x < shaped.width(); ++x) {
      if (shape.bit(x, y)) shaped.pixels(y)[x] = 0;
    }
  }
  return shaped;
}

std::optional<Image> picturePreview(const std::string& path, Size room) {
  const std::shared_ptr<const PictureSource> source = readPictureSource(readableFile(path));
  if (!source) return std::nullopt;
  const Size whole = sizeOf(*source);
  if (!source->metafile && whole.width <= room.width && whole.height <= room.height)
    return pictureOnWhite(*source, whole);
  const Rect fitted = FitRectToAspect({0, 0, room.width, room.height}, whole.width, whole.height);
  return pictureOnWhite(*source, {std::max(1, fitted.width()), std::max(1, fitted.height())});
}

}  // namespace fv
