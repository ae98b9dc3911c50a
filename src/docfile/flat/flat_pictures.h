// Pictures of old files, with the copies that show them when their own file is gone.
#pragma once

#include <cstdint>
#include <span>

namespace fv {

class FlatBytes;
class Storage;

void convertPictures(FlatBytes& file, std::uint32_t table, std::span<const int> uses, Storage& resources);

}  // namespace fv
