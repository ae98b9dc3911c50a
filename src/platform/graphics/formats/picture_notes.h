// What picture files tell beside the picture: by whom it was made, where, when and with what.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// The same picture, for everybody to see, of a JPEG, GIF, PNG or WebP file. Any other one as it is.
std::vector<std::uint8_t> withoutNotes(Bytes file);

}  // namespace fv
