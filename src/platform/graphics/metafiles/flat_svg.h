// Drawings that another program has flattened to SVG of plain paths, as metafiles: sharp at every size, to be recolored
// and taken to plates.
#pragma once

#include <optional>

#include "platform/graphics/image.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

// By the first bytes of a file, which may be packed by gzip.
bool looksLikeSvg(Bytes start);

// None when it is damaged, or holds what metafiles lack: half transparency, masks, patterns, filters. With the finished
// picture, parts of it stand for that where they lie on others. A size without a unit counts so many to the inch.
std::optional<Metafile> metafileOfFlatSvg(Bytes svg, double unitsPerInch = 96, const Image* finished = nullptr);
// In hundredths of a millimetre; nothing when it names none.
Size sizeOfFlatSvg(Bytes svg, double unitsPerInch = 96);

}  // namespace fv
