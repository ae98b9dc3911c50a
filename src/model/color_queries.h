// What kind of color a value is, and its inks.
#pragma once

#include <optional>

#include "model/color_table.h"
#include "shared/color_arithmetic.h"

namespace fv {

// Forms that take only a ColorValue name no table, while the Entry forms look in the table passed
// to them.
bool IsPantoneSpotColour(ColorValue color);
bool IsPantoneLibrary293(ColorValue color);
bool IsPantoneSpotColourEntry(const ColorTable& table, int entry);
bool IsPantoneLibrary293Entry(const ColorTable& table, int entry);
std::optional<ColorKind> GetColourKind(ColorValue color);
std::optional<ColorKind> GetColourEntryKind(const ColorTable& table, int entry);
std::optional<Inks> GetStoredCMYK(ColorValue color);
std::optional<Inks> GetPantoneCMYK(ColorValue color);

int MapLegacyPantoneNumber(int old);
// Run it once per table, since a second run would map numbers that are already new.
void UpgradeLegacyPantone(ColorTable& table);

}  // namespace fv
