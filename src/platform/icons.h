// The drawings on buttons and in fields, by name, coloured by the state of what they stand on.
#pragma once

#include <string_view>

#include "platform/image.h"
#include "platform/types.h"

namespace fv {

// The icon of a bar item; empty when it has none.
std::string_view iconOfItem(int barItem);

bool hasIcon(std::string_view name);

// Square, with side pixels an edge. A drawing fills the box of 24 that the measures call icon, so 24 is 1:1; the small
// drawings of frame buttons are made for 16 and taken up to a side of 20. Accents keep their own colour.
const Image& iconImage(std::string_view name, int side, Color color);

}  // namespace fv
