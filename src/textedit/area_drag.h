// A rectangle is drawn over the page with the mouse, from the press to the release.
#pragma once

#include <functional>
#include <optional>

#include "model/types.h"

namespace fv {

// Fills the drag slots. At the release end(area) is called, without one when the pointer hardly moved.
void startAreaDrag(std::function<void(std::optional<Rect> area)> end);

// From the press point to the current one.
Rect drawnArea();
// None for a click.
std::optional<Rect> drawnRectangle();

}  // namespace fv
