// Picture files of every kind that the settings name, as drawings or as pixels.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/surface.h"

namespace fv::companions {

struct LoadedPicture {
  std::optional<Metafile> drawing;
  Image image;  // without a drawing
  Size size;    // hundredths of a millimetre; 0, 0: it names none
};

// None when the file is missing, damaged or of no known kind.
std::optional<LoadedPicture> loadPicture(const std::string& path);
// The kinds, each with its extension, and all files at the end.
std::vector<FileType> pictureTypes();

// In the middle of the box, as large as it fits. What names no size fills the box.
void drawFitted(Surface& surface, const LoadedPicture& picture, const Rect& box);

}  // namespace fv::companions
