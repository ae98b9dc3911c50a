// Pictures of old files, with the copies that show them when their own file is gone.
#pragma once

#include <cstdint>
#include <span>

#include "platform/files/files.h"

namespace fv {

class FlatBytes;
class Storage;

// How often each entry of the table is used; the others stay behind.
FileError convertPictures(FlatBytes& file, std::uint32_t place, std::span<const int> uses, Storage& resources);

}  // namespace fv
