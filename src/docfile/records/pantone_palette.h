// Old publications name colors of a maker by their place in his palette, which stands beside the program when the user
// has it: "fvcolors.cnf".
#pragma once

#include <optional>
#include <vector>

#include "model/colors/color_table.h"

namespace fv {

// None when the file cannot be read or does not hold what it says.
std::optional<std::vector<ColorValue>> LoadPantonePalette();

// Each such color gets the place at which the palette has its value. Without a palette nothing changes, and the user
// is told.
void ConvertLegacyPantone(ColorTable& table);

}  // namespace fv
