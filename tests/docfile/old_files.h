// Files of versions 1 to 69 for tests, written without a look at what reads them.
#pragma once

#include <cstdint>
#include <vector>

namespace fv {

class Storage;

// What that version would have written of a publication, a defaults file or a stylesheet of today. What it could not
// hold is left out. Facing pages, which count from the fold, came with version 47.
std::vector<std::uint8_t> oldFileOf(const Storage& saved, int version);

}  // namespace fv
