// Colors taken apart, made lighter and turned into printing inks. A color value has red in its lowest byte.
#pragma once

#include <cstdint>

#include "platform/graphics/types.h"

namespace fv {

struct Inks {
  int cyan = 0;  // 0 to 255
  int magenta = 0;
  int yellow = 0;
  int black = 0;
  friend bool operator==(const Inks&, const Inks&) = default;
};

struct InkRules {
  int undercolorRemoval = 0;  // hundredths of a percent of the grey that all three colors share
  int blackGeneration = 0;
  int magentaCorrection = 0;  // 0 for both: no hue correction
  int yellowCorrection = 0;
  bool mixBlack = false;  // pure black goes through the same rule; else it is black ink alone
};

Inks RgbToCmyk(std::uint32_t color, const InkRules& rules);

// 100 leaves the color, 0 is white.
std::uint32_t TintColor(std::uint32_t color, int tint);
Color TintColor(Color color, int tint);

}  // namespace fv
