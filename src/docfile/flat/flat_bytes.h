// The bytes of an old file, whose places and lengths may lie.
#pragma once

#include <cstdint>
#include <span>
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
  std::uint16_t wordAt(std::uint64_t place) const;          // only to look; 0 outside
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

// What follows each other from a place on, as one stream. The first thing that is missing ends it.
class FlatRun {
 public:
  FlatRun(FlatBytes& file, std::uint64_t place) : file_(file), place_(place) {}  // 0: nothing is there
  bool take(FlatRecord record);
  void takeBytes(std::uint64_t size);

  bool isWhole() const { return place_ != 0; }
  std::span<std::uint8_t> last() { return std::span(stream).last(lastSize_); }  // the record that was taken last
  std::vector<std::uint8_t> stream;

 private:
  FlatBytes& file_;
  std::uint64_t place_;
  std::size_t lastSize_ = 0;
};

}  // namespace fv
