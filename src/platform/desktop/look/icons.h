// The drawings on buttons and in fields, by name, colored by the state of what they stand on.
#pragma once

#include <string_view>

#include "platform/graphics/image.h"
#include "platform/graphics/types.h"

namespace fv {

// The icon of a bar item; empty when it has none.
std::string_view iconOfItem(int barItem);

// A square picture of side x scale pixels with the drawing in its middle, 1:1 up to a side of 24, larger beyond. The
// scale is that of the screen. A drawing whose second color is the accent keeps it while it is neither on nor disabled.
// None for an unknown name.
const Image& iconImage(std::string_view name, int side, Color color, double scale = 1);

}  // namespace fv
