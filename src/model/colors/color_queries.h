// What kind of color a value is, and its inks.
#pragma once

#include <optional>

#include "model/colors/color_table.h"
#include "shared/color_arithmetic.h"

namespace fv {

bool IsPantoneSpotColor(const ColorTable& table, ColorValue color);
bool IsPantoneLibrary293(const ColorTable& table, ColorValue color);
std::optional<Inks> GetStoredCMYK(const ColorTable& table, ColorValue color);
std::optional<Inks> GetPantoneCMYK(const ColorTable& table, ColorValue color);

int MapLegacyPantoneNumber(int old);
void UpgradeLegacyPantone(ColorTable& table);

}  // namespace fv
