// Where the items of a docked bar stand.
#pragma once

#include "bars/bar.h"

namespace fv {

Size barItemSize(const Bar& bar, const BarItem& item);

// One behind the other along the bar. Items for which there is no room get none.
void layOutItems(Bar& bar, Size area);
std::vector<Rect> separatorsOf(const Bar& bar);  // between groups

}  // namespace fv
