// One number for many bytes, which is another one as soon as one of them differs.
#pragma once

#include <cstdint>

#include "platform/files/bytes.h"

namespace fv {

inline std::uint64_t checksum(Bytes bytes) {
  std::uint64_t sum = 0xCBF29CE484222325;
  for (const std::uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001B3;
  return sum;
}

}  // namespace fv
