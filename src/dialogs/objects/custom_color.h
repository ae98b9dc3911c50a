// Custom Color Selector: a color that the user names and mixes.
#pragma once

#include <functional>

#include "model/colors/color_table.h"

namespace fv {

void registerCustomColor();

// Begins with this color and stays open until somebody accepts what it defines. False: the user gave up.
bool defineColor(const ColorTableEntry& color, std::function<bool(const ColorTableEntry& defined)> accept);

}  // namespace fv
