// How a file of any kind looks on the page: a picture as itself, a document as what is on its first page, everything
// else as its icon with the name.
#pragma once

#include <string>

#include "drawing/picture_cache.h"

namespace fv {

struct ShownDocument {
  PictureSource picture;
  Size size;  // twips
};
ShownDocument showDocument(const std::string& path);

}  // namespace fv
