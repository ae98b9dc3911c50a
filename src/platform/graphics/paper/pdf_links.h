// Places on the pages of a PDF file that lead to other pages. They are written behind its end once it is finished: the
// library that draws the pages knows no page that comes later.
#pragma once

#include <span>

#include "platform/files/files.h"
#include "platform/graphics/types.h"

namespace fv {

struct PdfLink {
  int from = 0;  // pages, from 0
  int to = 0;
  Rect area;  // points, from the left and from the bottom
};

// The file stays as it is when its content is listed in another way than that library does it.
FileError addPdfLinks(FileHandle file, int pageHeight, std::span<const PdfLink> links);

}  // namespace fv
