#include "model/color_queries.h"

#include "model/color_library.h"
#include "model/edit_state.h"
#include "model/publication.h"

namespace fv {

static constexpr int SpotLibrary = 37, OtherLibrary = 293;

static const ColorTableEntry* entryAt(const ColorTable& table, int index) {
  return index >= 0 && index < ColorTable::Size ? &table.entries[index] : nullptr;
}

static const ColorTableEntry* entryOf(ColorValue color) {
  return openPublication() ? entryAt(openPublication()->colors, FindColourTableEntry(color)) : nullptr;
}

static bool isFromLibrary(const ColorTableEntry* entry, std::uint32_t library) {
  return entry && entry->colorKind == ColorKind::Pantone && entry->inkWord >> 16 == library;
}

bool IsPantoneSpotColour(ColorValue color) { return isFromLibrary(entryOf(color), SpotLibrary); }
bool IsPantoneLibrary293(ColorValue color) { return isFromLibrary(entryOf(color), OtherLibrary); }
bool IsPantoneSpotColourEntry(const ColorTable& table, int entry) {
  return isFromLibrary(entryAt(table, entry), SpotLibrary);
}
bool IsPantoneLibrary293Entry(const ColorTable& table, int entry) {
  return isFromLibrary(entryAt(table, entry), OtherLibrary);
}

std::optional<ColorKind> GetColourEntryKind(const ColorTable& table, int entry) {
  const ColorTableEntry* found = entryAt(table, entry);
  return found ? std::optional(found->colorKind) : std::nullopt;
}
std::optional<ColorKind> GetColourKind(ColorValue color) {
  const ColorTableEntry* entry = entryOf(color);
  return entry ? std::optional(entry->colorKind) : std::nullopt;
}

std::optional<Inks> GetStoredCMYK(ColorValue color) {
  const ColorTableEntry* entry = entryOf(color);
  if (!entry || entry->colorKind != ColorKind::Cmyk) return std::nullopt;
  const std::uint32_t word = entry->inkWord;
  return Inks{int(word & 255), int(word >> 8 & 255), int(word >> 16 & 255), int(word >> 24)};
}

std::optional<Inks> GetPantoneCMYK(ColorValue color) {
  const ColorTableEntry* entry = entryOf(color);
  if (!entry || entry->colorKind != ColorKind::Pantone) return std::nullopt;
  if (const ColorLibrary& library = colorLibrary(); library.isThere()) {
    const StoredLibraryCode stored{std::uint16_t(entry->inkWord >> 16), std::uint16_t(entry->inkWord),
                                   entry->pantoneValue};
    const auto inks = library.cmyk(library.encode(stored));
    const auto scaled = [](std::uint16_t ink) { return (ink * 255 + 32767) / 65535; };
    return Inks{scaled(inks[0]), scaled(inks[1]), scaled(inks[2]), scaled(inks[3])};
  }
  return RgbToCmyk(color, {.undercolorRemoval = 10000, .blackGeneration = 10000});
}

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
    if (entry.pantoneValue <= 9) continue;
    entry.colorKind = ColorKind::Pantone;
    entry.inkWord = SpotLibrary << 16 | 2;
    entry.pantoneValue = std::int16_t(MapLegacyPantoneNumber(entry.pantoneValue - 10));
  }
}

}  // namespace fv
