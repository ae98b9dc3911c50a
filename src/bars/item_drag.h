// Buttons taken to another place or bar, copied, or thrown away.
#pragma once

#include "bars/bar.h"

namespace fv {

// From a place of the bar. The canvas has the mouse meanwhile; the item may be shown elsewhere.
void BeginItemDrag(const BarRef& bar, std::size_t place, const Canvas& hand, Point press);
bool followItemDrag(const Canvas& hand, const MouseEvent& event);  // false: none runs
bool cancelItemDrag();

}  // namespace fv
