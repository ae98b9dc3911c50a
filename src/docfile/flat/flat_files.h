// Files of versions 1 to 69, which held everything in one stream.
#pragma once

#include "platform/files/bytes.h"
#include "platform/files/files.h"

namespace fv {

class Storage;

struct FlatRead {
  FileError error = FileError::None;
  bool damaged = false;   // some of it is left out
  bool oldFonts = false;  // texts use fonts that are kept by their old names
};
// Into an empty root, as a compound file of its version.
FlatRead convertFlatFile(Bytes file, Storage& root);

}  // namespace fv
