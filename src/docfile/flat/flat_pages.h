// Pages of old files in their order, with their layouts, notes and objects.
#pragma once

#include <cstdint>

#include "platform/files/files.h"

namespace fv {

class FlatBytes;
class FlatObjectReader;
class Storage;

// With their table at that place. Damaged: none of them can be read.
FileError convertPages(FlatBytes& file, std::uint64_t place, FlatObjectReader& objects, Storage& pages);

}  // namespace fv
