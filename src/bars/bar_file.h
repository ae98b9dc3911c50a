// The file in which users' toolbars are kept, one stream for each window and publishing mode.
#pragma once

#include "bars/bar_records.h"

namespace fv {

// The user's own, else those that came along with the program.
StoredBars loadBars(BarOwner owner);
// False when a file is there that must not be touched, or when it can't be written. Nothing is written without a
// change.
bool saveBars(BarOwner owner);

// What the program brings along, as the content of a file.
std::vector<std::uint8_t> fileOfFirstBars();

}  // namespace fv
