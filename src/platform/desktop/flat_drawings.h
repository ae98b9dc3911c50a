// Drawings of other programs: sharp where a metafile can hold them, else as a picture.
#pragma once

#include <optional>

#include "platform/graphics/image.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct DrawnFile {
  std::optional<Metafile> metafile;
  Image bitmap;         // without a metafile
  int dotsPerInch = 0;  // of the bitmap
  Size size;            // hundredths of a millimetre
};
enum class DrawingFile { Svg, Pdf, Eps };  // SVG also packed by gzip; of PDF the first page

// None when it is damaged or the program that reads it is missing. Large sheets come with fewer dots an inch, icons
// with more.
std::optional<DrawnFile> readDrawing(Bytes file, DrawingFile kind, int dotsPerInch = 300);

}  // namespace fv
