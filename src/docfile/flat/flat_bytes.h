// The bytes of an old file, whose places and lengths may lie.
#pragma once

#include <cstdint>
#include <vector>

#include "docfile/flat/flat_records.h"
#include "platform/files/bytes.h"

namespace fv {

class FlatBytes {
 public:
  FlatBytes(Bytes file, int version);
  int version() const;
  // Nothing, and damage, when it lies outside or too much was taken.
  Bytes take(std::uint64_t place, std::uint64_t size);
  Bytes takeCounted(std::uint64_t place);                   // what stands behind its length in 32 bits
  Bytes takeSome(std::uint64_t place, std::uint64_t size);  // as much of it as there is
  // Converted; empty when it lies outside, or that version had none.
  std::vector<std::uint8_t> record(FlatRecord record, std::uint64_t place, Bytes before = {});
  void noteDamage();
  bool isDamaged() const;

 private:
  Bytes file_;
  int version_;
  std::uint64_t left_;
  bool damaged_ = false;
};

}  // namespace fv
