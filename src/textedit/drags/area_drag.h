// A rectangle is drawn over the page with the mouse, from the press to the release.
#pragma once

#include <functional>

#include "model/types.h"

namespace fv {

// The area reaches from the press point to that of the release; guides attract the corners of what is to become an
// object.
enum class AreaSnap { No, Yes };
void startAreaDrag(std::function<void(const Rect& area)> end, AreaSnap snap = AreaSnap::No);

// As good as a click, in one direction or both.
bool isTooSmallToDraw(const Rect& area);

}  // namespace fv
