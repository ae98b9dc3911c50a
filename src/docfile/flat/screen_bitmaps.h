// Bitmaps as early screens kept them, of which the first files held the bare memory.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// The same as a file; empty when it is damaged or names colors by a table that went with its screen.
std::vector<std::uint8_t> fileOfScreenBitmap(Bytes bitmap);

}  // namespace fv
