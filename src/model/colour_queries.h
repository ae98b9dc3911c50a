// What kind of colour a value is, and its inks.
#pragma once

#include <optional>

#include "model/colour_table.h"

namespace fv {

struct InkValues {
  std::uint8_t cyan = 0;
  std::uint8_t magenta = 0;
  std::uint8_t yellow = 0;
  std::uint8_t black = 0;
  friend bool operator==(const InkValues&, const InkValues&) = default;
};

bool IsPantoneSpotColour(ColorValue colour);
bool IsPantoneLibrary293(ColorValue colour);
bool IsPantoneSpotColourEntry(const ColorTable& table, int entry);
bool IsPantoneLibrary293Entry(const ColorTable& table, int entry);
std::optional<ColourKind> GetColourKind(ColorValue colour);
std::optional<ColourKind> GetColourEntryKind(const ColorTable& table, int entry);
std::optional<InkValues> GetStoredCMYK(ColorValue colour);

int MapLegacyPantoneNumber(int old);
void UpgradeLegacyPantone(ColorTable& table);

}  // namespace fv
