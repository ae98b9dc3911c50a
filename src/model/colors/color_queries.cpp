/*
 * Answers questions about a color value by finding its named entry in the table and reading that
 * entry's kind and ink word. A value without an entry gives false or an empty result. The meaning
 * of the ink word depends on the kind: four ink bytes for Cmyk, library and number for Pantone.
 * UpgradeLegacyPantone brings old entries into the Pantone form that the queries read.
 */
#include "model/colors/color_queries.h"

#include "model/colors/color_library.h"

namespace fv {

static constexpr int SpotLibrary = 37, OtherLibrary = 293;

static const ColorTableEntry* entryOf(const ColorTable& table, ColorValue color) {
  const int entry = FindColorEntry(table, color);
  return entry < 0 ? nullptr : &table.entries[std::size_t(entry)];
}

// The upper 16 bits of the ink word hold the library and the lower 16 the number, so 37 << 16 | 2
// belongs to library 37.
static bool isFromLibrary(const ColorTableEntry* entry, std::uint32_t library) {
  return entry && entry->colorKind == ColorKind::Pantone && entry->inkWord >> 16 == library;
}

bool IsPantoneSpotColor(const ColorTable& table, ColorValue color) {
  return isFromLibrary(entryOf(table, color), SpotLibrary);
}
bool IsPantoneLibrary293(const ColorTable& table, ColorValue color) {
  return isFromLibrary(entryOf(table, color), OtherLibrary);
}

std::optional<Inks> GetStoredCMYK(const ColorTable& table, ColorValue color) {
  const ColorTableEntry* entry = entryOf(table, color);
  if (!entry || entry->colorKind != ColorKind::Cmyk) return std::nullopt;
  const std::uint32_t word = entry->inkWord;
  // The first ink is in the lowest byte: 0x04030201 gives 1, 2, 3, 4.
  return Inks{int(word & 255), int(word >> 8 & 255), int(word >> 16 & 255), int(word >> 24)};
}

std::optional<Inks> GetPantoneCMYK(const ColorTable& table, ColorValue color) {
  const ColorTableEntry* entry = entryOf(table, color);
  if (!entry || entry->colorKind != ColorKind::Pantone) return std::nullopt;
  if (const ColorLibrary& library = colorLibrary(); library.isThere()) {
    const StoredLibraryCode stored{std::uint16_t(entry->inkWord >> 16), std::uint16_t(entry->inkWord),
                                   entry->pantoneValue};
    const auto inks = library.cmyk(library.encode(stored));
    // Adding half the divisor rounds to the nearest step: 65535 becomes 255 and 32768 becomes 128.
    const auto scaled = [](std::uint16_t ink) { return (ink * 255 + 32767) / 65535; };
    return Inks{scaled(inks[0]), scaled(inks[1]), scaled(inks[2]), scaled(inks[3])};
  }
  return RgbToCmyk(color, {.undercolorRemoval = 10000, .blackGeneration = 10000});
}

// The first step whose limit lies above the number applies: 34 stays 34, 35 becomes 42, and 491
// passes all steps and becomes 567.
int MapLegacyPantoneNumber(int old) {
  struct Step {
    int below;
    int add;
  };
  static constexpr Step Steps[] = {{35, 0},   {70, 7},   {119, 14}, {133, 21}, {182, 28}, {203, 35},
                                   {245, 42}, {266, 63}, {474, 70}, {480, 72}, {485, 73}, {491, 75}};
  for (const Step& step : Steps) {
    if (old < step.below) return old + step.add;
  }
  return old + 76;
}

void UpgradeLegacyPantone(ColorTable& table) {
  for (ColorTableEntry& entry : table.entries) {
    // Old numbers are stored 10 higher, so 45 means 35 and becomes 42. A second run would take
    // that 42 for an old value, so each table may be upgraded only once.
    if (entry.pantoneValue <= 9) continue;
    entry.colorKind = ColorKind::Pantone;
    entry.inkWord = SpotLibrary << 16 | 2;
    entry.pantoneValue = std::int16_t(MapLegacyPantoneNumber(entry.pantoneValue - 10));
  }
}

}  // namespace fv
