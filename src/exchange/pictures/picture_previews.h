// Small pictures of picture files, for file dialogs.
#pragma once

#include <optional>
#include <string>

#include "platform/graphics/image.h"

namespace fv {

class Metafile;
struct PictureSource;

Image pictureOnWhite(const PictureSource& source, Size size);
Image shapeOf(const Metafile& drawing, Size size);  // black where it draws, else white
Image withShape(const Image& picture, const Image& shape);
std::optional<Image> picturePreview(const std::string& path, Size room);  // at most as large

}  // namespace fv
