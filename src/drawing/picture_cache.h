// The data of pictures, read from their files once for all objects that show them.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "drawing/object_drawers.h"
#include "platform/graphics/image.h"
#include "platform/graphics/metafile_records.h"

namespace fv {

// A drawing, or else a bitmap.
struct PictureSource {
  std::optional<Metafile> metafile;
  Image bitmap;
};

// None when there is no such file, or none that can be shown. A file that has changed is read again.
std::shared_ptr<const PictureSource> readPictureSource(const std::string& path);

// From the picture's working file, or from its own file when that can be read as it is. Paper gets all that there is of
// it.
std::shared_ptr<const PictureSource> pictureSource(PageObject& picture, DrawTarget target);

}  // namespace fv
