// The bytes of an old file, whose places and lengths may lie.
#pragma once

#include <cstdint>

#include "platform/files/bytes.h"

namespace fv {

class FlatBytes {
 public:
  FlatBytes(Bytes file, int version);
  int version() const;
  Bytes take(std::uint64_t place, std::uint64_t size);  // nothing, and damage, when it lies outside or too much was taken
  void noteDamage();
  bool isDamaged() const;
};

}  // namespace fv
