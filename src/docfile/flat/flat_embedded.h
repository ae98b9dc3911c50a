// Documents of other programs in old files, with the picture that shows them.
#pragma once

#include <cstdint>

#include "platform/files/files.h"

namespace fv {

class FlatBytes;
class Storage;

FileError convertEmbedded(FlatBytes& file, std::uint64_t behindObject, Storage& data);

}  // namespace fv
