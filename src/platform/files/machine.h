// What the machine has to give.
#pragma once

#include <cstdint>

namespace fv {

std::uint64_t availableMemory();  // bytes, without swapping; a very large number where the system doesn't tell

}  // namespace fv
