// Bars as the bytes of one stream of the toolbar file.
#pragma once

#include <cstdint>
#include <vector>

#include "bars/bar.h"
#include "platform/files/bytes.h"

namespace fv {

struct StoredBars {
  int options = 0;
  std::vector<BarRef> all;  // their numbers are those of the entries that name them
};

std::vector<std::uint8_t> bytesOfBars(const StoredBars& bars);

enum class BarsRead { Done, Damaged, OfLaterVersion };
BarsRead readBars(Bytes bytes, BarOwner owner, StoredBars& bars);

}  // namespace fv
