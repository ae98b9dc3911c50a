#include "docfile/flat/flat_bytes.h"

#include <algorithm>

namespace fv {

// Sound files name each of their bytes once. Thousands of texts that all name the same words would fill the disk.
static constexpr std::uint64_t MostTimes = 2;

FlatBytes::FlatBytes(Bytes file, int version) : file_(file), version_(version), left_(MostTimes * file.size()) {}

int FlatBytes::version() const { return version_; }

Bytes FlatBytes::take(std::uint64_t place, std::uint64_t size) {
  if (place > file_.size() || size > file_.size() - place || size > left_) {
    damaged_ = true;
    return {};
  }
  left_ -= size;
  return file_.subspan(place, size);
}

Bytes FlatBytes::takeCounted(std::uint64_t place) {
  ByteReader length(take(place, 4));
  return take(place + 4, length.u32());
}

Bytes FlatBytes::takeSome(std::uint64_t place, std::uint64_t size) {
  const std::uint64_t there = place < file_.size() ? std::min(size, file_.size() - place) : 0;
  damaged_ |= there < size;
  return take(std::min<std::uint64_t>(place, file_.size()), there);
}

std::uint16_t FlatBytes::wordAt(std::uint64_t place) const {
  return ByteReader(file_, std::size_t(std::min<std::uint64_t>(place, file_.size()))).u16();
}

std::vector<std::uint8_t> FlatBytes::record(FlatRecord record, std::uint64_t place, Bytes before) {
  const Bytes old = take(place, flatSize(record, version_));
  return old.empty() ? std::vector<std::uint8_t>() : convertRecord(record, version_, old, before);
}

void FlatBytes::noteDamage() { damaged_ = true; }
bool FlatBytes::isDamaged() const { return damaged_; }

// ---- Runs

bool FlatRun::take(FlatRecord kind) {
  if (!isWhole()) return false;
  const std::vector<std::uint8_t> record = file_.record(kind, place_);
  place_ = record.empty() ? 0 : place_ + flatSize(kind, file_.version());
  lastSize_ = record.size();
  stream.insert(stream.end(), record.begin(), record.end());
  return isWhole();
}

void FlatRun::takeBytes(std::uint64_t size) {
  if (!isWhole()) return;
  const Bytes bytes = file_.takeSome(place_, size);
  place_ = bytes.size() < size ? 0 : place_ + size;
  stream.insert(stream.end(), bytes.begin(), bytes.end());
}

}  // namespace fv
