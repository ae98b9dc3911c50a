// What kind of colour a value is, and its inks.
#pragma once

#include <optional>

#include "model/colour_table.h"
#include "shared/colour_arithmetic.h"

namespace fv {

// Searches the open publication; false if none is open.
bool IsPantoneSpotColour(ColorValue colour);
bool IsPantoneLibrary293(ColorValue colour);
// An index outside the table gives false.
bool IsPantoneSpotColourEntry(const ColorTable& table, int entry);
bool IsPantoneLibrary293Entry(const ColorTable& table, int entry);
std::optional<ColourKind> GetColourKind(ColorValue colour);
std::optional<ColourKind> GetColourEntryKind(const ColorTable& table, int entry);
// Empty unless the entry's kind is Cmyk; GetPantoneCMYK likewise requires Pantone.
std::optional<Inks> GetStoredCMYK(ColorValue colour);
std::optional<Inks> GetPantoneCMYK(ColorValue colour);

int MapLegacyPantoneNumber(int old);
// Call once per table, because upgraded numbers look like old ones.
void UpgradeLegacyPantone(ColorTable& table);

}  // namespace fv
