#include "exchange/picture_previews.h"

#include "drawing/picture_cache.h"
#include "exchange/file_preview.h"
#include "exchange/picture_files.h"
#include "platform/graphics/image_operations.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/metafile_player.h"

namespace fv {

static Size sizeOf(const PictureSource& source) {
  if (!source.metafile) return source.bitmap.size();
  const Size size = source.metafile->physicalSize();
  const Rect& bounds = source.metafile->bounds;
  return size.width > 0 && size.height > 0 ? size : Size{bounds.width(), bounds.height()};
}

Image smallPicture(const PictureSource& source, int mostPixels) {
  const Size whole = sizeOf(source);
  const bool fits = !source.metafile && whole.width <= mostPixels && whole.height <= mostPixels;
  const Rect fitted = FitRectToAspect({0, 0, mostPixels, mostPixels}, whole.width, whole.height);
  const Size size = fits ? whole : Size{std::max(1, fitted.width()), std::max(1, fitted.height())};
  if (!source.metafile) return flattened(scaled(source.bitmap, size), White);
  Image image(size.width, size.height, 32);
  image.fill(White);
  playMetafile(*makeImageSurface(image), *source.metafile, RectF(0, 0, size.width, size.height));
  return image;
}

std::optional<Image> picturePreview(const std::string& path) {
  static constexpr int MostPixels = 800;  // sharp in the largest pane of a fine screen
  const std::shared_ptr<const PictureSource> source = readPictureSource(readableFile(path));
  return source ? std::optional(smallPicture(*source, MostPixels)) : std::nullopt;
}

}  // namespace fv
