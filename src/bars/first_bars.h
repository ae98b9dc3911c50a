// The bars as they are at the first start.
#pragma once

#include <vector>

#include "bars/bar.h"

namespace fv {

// In the present publishing mode. They have no numbers yet.
std::vector<BarRef> firstBars(BarOwner owner);

}  // namespace fv
