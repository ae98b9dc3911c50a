// The page or the selection as a picture file.
#pragma once

#include <string>

#include "exchange/export/picture_rendering.h"

namespace fv {

struct GraphicType;

// False when it could not be written; a file of that name then stays as it was.
bool ExportGraphic(const std::string& path, const GraphicType& type, ExportScope scope, int dotsPerInch = 300);

}  // namespace fv
