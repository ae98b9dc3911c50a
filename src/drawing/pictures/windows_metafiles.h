// Metafiles from files, by the type that a picture was stored with.
#pragma once

#include <optional>
#include <string>

#include "model/picture_entries.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

// Plain and placeable ones; none for other types, and for a file that is not what its type says.
std::optional<Metafile> LoadWindowsMetafileFile(const std::string& path, PictureTypeCode type);
std::optional<Metafile> LoadEnhMetafileFile(const std::string& path, PictureTypeCode type);

}  // namespace fv
