// What the library that draws the pages of a PDF file does not write: places that lead to other pages, which may come
// later, and where a print shop cuts. It is written behind the file's end once that is finished.
#pragma once

#include <vector>

#include "platform/files/files.h"
#include "platform/graphics/types.h"

namespace fv {

// Pages from 0 on, areas in points from the left and from the bottom.
struct PdfLink {
  int from = 0;
  int to = 0;
  Rect area;
};
struct PdfCut {
  int page = 0;
  RectF area;
  RectF withBleed;
};

struct PdfAdditions {
  std::vector<PdfLink> links;
  std::vector<PdfCut> cuts;
};

// The file stays as it is when its content is listed in another way than that library does it.
FileError addToPdf(FileHandle file, int pageHeight, const PdfAdditions& additions);

}  // namespace fv
