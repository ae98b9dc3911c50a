// How a file of any kind looks on the page: a picture as itself, a document as what is on its first page, everything
// else as its icon with the name.
#pragma once

#include <functional>
#include <string>

#include "drawing/pictures/picture_cache.h"

namespace fv {

struct ShownDocument {
  PictureSource picture;
  Size size;     // twips
  Point corner;  // of what is seen of a document's page; hundredths of a millimetre
};
// Other programs draw documents: they are asked to stop once it does not go on, and the icon is all there is.
ShownDocument showDocument(const std::string& path, const std::function<bool()>& goesOn = {});
bool isFileIcon(const PictureSource& picture);

}  // namespace fv
