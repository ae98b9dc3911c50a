#include "shared/color_arithmetic.h"

#include <algorithm>

namespace fv {

Inks RgbToCmyk(std::uint32_t value, const InkRules& rules) {
  const Color color = Color::fromValue(value);
  if (color == Black && !rules.mixBlack) return {0, 0, 0, 255};

  Inks inks{255 - color.red, 255 - color.green, 255 - color.blue, 0};
  const int grey = std::min({inks.cyan, inks.magenta, inks.yellow});
  const int removed = std::max(rules.undercolorRemoval, 0) * grey / 10000;
  inks.cyan -= removed;
  inks.magenta -= removed;
  inks.yellow -= removed;
  inks.black = std::max(rules.blackGeneration, 0) * grey / 10000;

  // Printed magenta holds some yellow and printed cyan some magenta, each in proportion to both inks.
  const auto share = [](std::int64_t one, std::int64_t other, int percent) {
    return int(one * other * percent / 2550000);
  };
  inks.magenta -= share(inks.cyan, inks.magenta, rules.magentaCorrection);
  inks.yellow -= share(inks.yellow, inks.magenta, rules.yellowCorrection);
  return inks;
}

Color TintColor(Color color, int tint) {
  const auto lighter = [tint](std::uint8_t channel) { return std::uint8_t(255 - tint * (255 - channel) / 100); };
  return {lighter(color.red), lighter(color.green), lighter(color.blue), color.alpha};
}

std::uint32_t TintColor(std::uint32_t color, int tint) { return TintColor(Color::fromValue(color), tint).value(); }

}  // namespace fv
