#include "drawing/printing/plate_colors.h"

#include <cmath>

#include "drawing/pictures/metafile_colors.h"
#include "drawing/print_state.h"
#include "model/colors/color_queries.h"
#include "model/doors.h"

namespace fv {

static InkRules inkRules() {
  const SeparationValues& values = printState().separations;
  const auto hundredths = [](float percent) { return int(std::lround(percent * 100)); };
  return {.undercolorRemoval = hundredths(values.blackRemoval),
          .blackGeneration = hundredths(values.blackGeneration),
          .magentaCorrection = hundredths(values.magentaInCyan),
          .yellowCorrection = hundredths(values.yellowInMagenta)};
}

static int inkOf(const Inks& inks, const Plate& plate) {
  switch (plate.code) {
    case ColorItem::Cyan:
      return inks.cyan;
    case ColorItem::Magenta:
      return inks.magenta;
    case ColorItem::Yellow:
      return inks.yellow;
    default:
      return inks.black;
  }
}

static Color grayOfInk(int ink) {
  const auto gray = std::uint8_t(255 - std::clamp(ink, 0, 255));
  return {gray, gray, gray};
}

static bool hasOwnPlate(ColorValue color) {
  return !printState().has(PrintFlags::SpotAsProcess) && IsPantoneSpotColor(color);
}

static int darkness(Color color) { return 255 - (6 * color.red + 10 * color.green + 5 * color.blue + 10) / 21; }

// Without inks each named color has its plate. What has no name prints with the black one.
static int inkOfPlainPlate(ColorValue color, int tint, const Plate& plate) {
  if (color == plate.color) return 255 * tint / 100;
  const bool named = FindColorTableEntry(color) >= 0 || FindMetafileColor(color);
  return named || plate.color != BlackValue ? 0 : darkness(Color::fromValue(TintColor(color, tint)));
}

// How much of the plate's ink a color takes, 0 to 255.
static int inkOfColor(ColorValue color, int tint, const Plate& plate, const InkRules& rules) {
  if (color == RegistrationColor) return 255 * tint / 100;
  color = ResolveColor(color);
  if (!plate.isInk()) return inkOfPlainPlate(color, tint, plate);
  if (hasOwnPlate(color)) return 0;
  // Inks that somebody has mixed keep their proportions when they are made lighter.
  std::optional<Inks> mixed = GetStoredCMYK(color);
  if (!mixed) mixed = GetPantoneCMYK(color);
  if (mixed) return inkOf(*mixed, plate) * tint / 100;
  return inkOf(RgbToCmyk(TintColor(color, tint), rules), plate);
}

ObjectOnPlate::ObjectOnPlate(const Plate& plate, bool onBarePaper)
    : plate_(plate),
      rules_(inkRules()),
      covers_(printState().has(PrintFlags::Process | PrintFlags::KnockOut)),
      overprintsBlack_(printState().has(PrintFlags::OverprintBlack)),
      onBarePaper_(onBarePaper) {}

int ObjectOnPlate::ownInk() const {
  leftInk_ = true;
  return plate_.isInk() ? plate_.code - ColorItem::Cyan : -1;
}

std::optional<Color> ObjectOnPlate::onPlate(ColorValue color, PatternCode pattern, int tint) const {
  const bool plainBlack =
      pattern == PatternCode::Solid && tint == 100 && color != RegistrationColor && ResolveColor(color) == BlackValue;
  if (plainBlack && overprintsBlack_ && !plate_.isBlack()) return std::nullopt;
  const int ink = inkOfColor(color, tint, plate_, rules_);
  if (ink > 0) {
    leftInk_ = true;
  } else if (!covers_ || (onBarePaper_ && !leftInk_)) {
    return std::nullopt;
  }
  return grayOfInk(ink);
}

Color ObjectOnPlate::pixelOnPlate(Color pixel) const {
  leftInk_ = true;
  if (plate_.isInk()) return grayOfInk(inkOf(RgbToCmyk(pixel.value(), rules_), plate_)).withAlpha(pixel.alpha);
  // Without inks a photograph is printed in black.
  return grayOfInk(plate_.color == BlackValue ? darkness(pixel) : 0).withAlpha(pixel.alpha);
}

}  // namespace fv
