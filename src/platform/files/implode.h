// Bytes made smaller the way that stored thumbnails and templates have them: letters, and repetitions of what stood up
// to 4096 bytes before.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

std::vector<std::uint8_t> implode(Bytes bytes);
// None when it is damaged or longer than the most that the caller has room for.
std::optional<std::vector<std::uint8_t>> explode(Bytes packed, std::size_t most);

}  // namespace fv
