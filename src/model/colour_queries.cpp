/*
 * Tells the kind and the inks of a colour from its entry in a colour table. Queries by value
 * search the open publication and find nothing when none is open; the Entry forms read a given
 * table by index and need no publication. Both ways end in a pointer that is null when there is no
 * entry, which the queries turn into false or an empty result. UpgradeLegacyPantone rewrites old
 * entries into the form tested here.
 */
#include "model/colour_queries.h"

#include "model/edit_state.h"
#include "model/publication.h"

namespace fv {

static constexpr int SpotLibrary = 37, OtherLibrary = 293;

// Takes the -1 of a failed search as well as an index past 60 and gives null for both.
static const ColorTableEntry* entryAt(const ColorTable& table, int index) {
  return index >= 0 && index < ColorTable::Size ? &table.entries[index] : nullptr;
}

static const ColorTableEntry* entryOf(ColorValue colour) {
  return openPublication() ? entryAt(openPublication()->colours, FindColourTableEntry(colour)) : nullptr;
}

// The kind must be tested first, because in a Cmyk entry the same upper bits hold two inks.
static bool isFromLibrary(const ColorTableEntry* entry, std::uint32_t library) {
  return entry && entry->colourKind == ColourKind::Pantone && entry->inkWord >> 16 == library;
}

bool IsPantoneSpotColour(ColorValue colour) { return isFromLibrary(entryOf(colour), SpotLibrary); }
bool IsPantoneLibrary293(ColorValue colour) { return isFromLibrary(entryOf(colour), OtherLibrary); }
bool IsPantoneSpotColourEntry(const ColorTable& table, int entry) {
  return isFromLibrary(entryAt(table, entry), SpotLibrary);
}
bool IsPantoneLibrary293Entry(const ColorTable& table, int entry) {
  return isFromLibrary(entryAt(table, entry), OtherLibrary);
}

std::optional<ColourKind> GetColourEntryKind(const ColorTable& table, int entry) {
  const ColorTableEntry* found = entryAt(table, entry);
  return found ? std::optional(found->colourKind) : std::nullopt;
}
std::optional<ColourKind> GetColourKind(ColorValue colour) {
  const ColorTableEntry* entry = entryOf(colour);
  return entry ? std::optional(entry->colourKind) : std::nullopt;
}

std::optional<Inks> GetStoredCMYK(ColorValue colour) {
  const ColorTableEntry* entry = entryOf(colour);
  if (!entry || entry->colourKind != ColourKind::Cmyk) return std::nullopt;
  const std::uint32_t word = entry->inkWord;
  // Each ink is one byte from 0 to 255, the first one lowest: 0x80000010 gives 16, 0, 0, 128.
  return Inks{int(word & 255), int(word >> 8 & 255), int(word >> 16 & 255), int(word >> 24)};
}

std::optional<Inks> GetPantoneCMYK(ColorValue colour) {
  const ColorTableEntry* entry = entryOf(colour);
  if (!entry || entry->colourKind != ColourKind::Pantone) return std::nullopt;
  // The inks are computed from the colour value; the entry only confirms that it is Pantone.
  return RgbToCmyk(colour, {.undercolorRemoval = 10000, .blackGeneration = 10000});
}

int MapLegacyPantoneNumber(int old) {
  struct Step {
    int below;
    int add;
  };
  // The limits must rise, since the first one above the number decides: 118 becomes 132, but 119
  // becomes 140.
  static constexpr Step Steps[] = {{35, 0},   {70, 7},   {119, 14}, {133, 21}, {182, 28}, {203, 35},
                                   {245, 42}, {266, 63}, {474, 70}, {480, 72}, {485, 73}, {491, 75}};
  for (const Step& step : Steps) {
    if (old < step.below) return old + step.add;
  }
  return old + 76;
}

void UpgradeLegacyPantone(ColorTable& table) {
  for (ColorTableEntry& entry : table.entries) {
    // Values up to 9, such as the default -1, hold no old number and stay as they are. The new
    // numbers can exceed 9 too, so a table must not pass through here twice.
    if (entry.pantoneValue <= 9) continue;
    entry.colourKind = ColourKind::Pantone;
    entry.inkWord = SpotLibrary << 16 | 2;
    entry.pantoneValue = std::int16_t(MapLegacyPantoneNumber(entry.pantoneValue - 10));
  }
}

}  // namespace fv
