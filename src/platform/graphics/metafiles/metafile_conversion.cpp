/*
 * Turns a metafile into one of the other kind by playing it onto a recorder. The size comes from
 * the caller, else from the metafile itself, else from its first window extent. It sets the
 * recorder's pixels and with them the resolution.
 */
#include <cmath>

#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/metafiles/metafile_recorder.h"

namespace fv {

// Hundredths of a millimetre. A plain metafile without a size is taken as drawn for a screen.
static Size sizeOfWindow(const Metafile& metafile) {
  constexpr int Least = 100;
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = metafile.next(position)) {
    if (metafile.kind == MetafileKind::Enhanced || Wmf(record->type) != Wmf::SetWindowExt) continue;
    // Six bytes of record header are skipped; the height is stored before the width.
    ByteReader reader(record->bytes, 6);
    const int height = std::abs(reader.i16()), width = std::abs(reader.i16());
    // At 96 pixels to the inch, 960 make 25,400, or 254 millimetres.
    return {std::max(Least, width * 2540 / 96), std::max(Least, height * 2540 / 96)};
  }
  return {Least, Least};
}

// Drawn anew at a resolution that no line needs finer.
static Metafile converted(const Metafile& metafile, MetafileKind kind, Size size) {
  if (size.width < 1 || size.height < 1) size = metafile.physicalSize();
  if (size.width < 1 || size.height < 1) size = sizeOfWindow(metafile);
  constexpr double FineDots = 600, MostPixels = 50'000;
  // Sides beyond about 2.1 metres get fewer dots: 400,000 hundredths give 317.5, which makes just
  // 50,000 pixels.
  const double dots = std::min(FineDots, MostPixels * 2540 / std::max(size.width, size.height));
  const auto pixels = [&](int length) { return std::max(1, int(std::lround(length * dots / 2540))); };
  MetafileRecorder recorder(kind, {pixels(size.width), pixels(size.height)}, dots);
  playMetafile(recorder, metafile, {0, 0, double(pixels(size.width)), double(pixels(size.height))});
  return recorder.finish();
}

Metafile enhancedMetafile(const Metafile& windows, Size size) {
  return converted(windows, MetafileKind::Enhanced, size);
}

Metafile windowsMetafile(const Metafile& enhanced) { return converted(enhanced, MetafileKind::Placeable, {}); }

}  // namespace fv
