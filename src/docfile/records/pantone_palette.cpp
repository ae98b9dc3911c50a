/*
 * Turns the place numbers in old color entries into the positions at which their colors stand in
 * the palette file, which is read only when some entry needs it.
 */
#include "docfile/records/pantone_palette.h"

#include <algorithm>

#include "platform/files/bytes.h"
#include "platform/files/files.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"

namespace fv {

std::optional<std::vector<ColorValue>> LoadPantonePalette() {
  static constexpr std::size_t RecordSize = 28;  // the color first
  std::vector<std::uint8_t> bytes;
  if (readWholeFile(joinPath(ProgramFolder(), "fvcolors.cnf"), bytes) != FileError::None) return std::nullopt;
  ByteReader from(bytes);
  const std::uint32_t count = from.u32();
  // The failed read is tested first, so fewer than four bytes cannot make the subtraction wrap. A
  // file of 60 bytes has room for 56 / 28 = 2 records, and a count of 3 is refused.
  if (!from.good() || count > (bytes.size() - sizeof count) / RecordSize) return std::nullopt;
  std::vector<ColorValue> colors;
  for (std::uint32_t i = 0; i < count; ++i) {
    colors.push_back(from.u32());
    from.skip(RecordSize - sizeof(ColorValue));
  }
  return colors;
}

void ConvertLegacyPantone(ColorTable& table) {
  static constexpr int FirstPlace = 10;  // of the palette, in the stored value
  const auto isOfPalette = [](const ColorTableEntry& entry) { return entry.pantoneValue > 0; };
  if (std::ranges::none_of(table.entries, isOfPalette)) return;
  const std::optional<std::vector<ColorValue>> palette = LoadPantonePalette();
  if (!palette) {
    ShowMessageId(StringId::CannotAccessPANTONEColors, BoxOk | BoxWarning);
    return;
  }
  for (ColorTableEntry& entry : table.entries) {
    if (!isOfPalette(entry)) continue;
    const auto place = std::ranges::find(*palette, entry.color);
    // The first match wins when a color occurs twice. The third record gives 2 + 10 = 12, a color
    // not found -1.
    entry.pantoneValue =
        place == palette->end() ? std::int16_t(-1) : std::int16_t(place - palette->begin() + FirstPlace);
  }
}

}  // namespace fv
