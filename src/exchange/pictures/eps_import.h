// Encapsulated PostScript as a picture of the publication. It is measured, not run.
#pragma once

#include <optional>
#include <string>

#include "model/picture_entries.h"

namespace fv {

// Its type and its size on the page; none when it is no such file, or does not say how large it is.
std::optional<PictureEntry> EpsImport(const std::string& path);

}  // namespace fv
