// Small pictures of picture files, for file dialogs.
#pragma once

#include <optional>
#include <string>

#include "platform/graphics/image.h"

namespace fv {

struct PictureSource;

// On white, at most so many pixels wide and high.
Image smallPicture(const PictureSource& source, int mostPixels);
std::optional<Image> picturePreview(const std::string& path);

}  // namespace fv
