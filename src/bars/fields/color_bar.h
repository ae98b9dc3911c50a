// Swatches: the publication's colors and the shades of the one in use.
#pragma once

#include <optional>

#include "bars/bar.h"
#include "model/colors/color_table.h"
#include "platform/desktop/look/bar_painter.h"

namespace fv {

// What the selection's lines, insides, letters or pictures have.
struct ColorInUse {
  std::optional<ColorValue> color;  // none where it differs
  std::optional<int> shade;
  bool clear = false;
  friend bool operator==(const ColorInUse&, const ColorInUse&) = default;
};
ColorInUse colorInUse();

struct Swatch {
  SwatchKind kind = SwatchKind::Color;
  Color color;
  std::string name;
  bool current = false;
  bool exists = true;  // behind the last color stands none
  friend bool operator==(const Swatch&, const Swatch&) = default;
};
Swatch swatchOf(const Bar& bar, std::size_t item, const ColorInUse& now);

// A second press asks for all choices.
void pressSwatch(Bar& bar, std::size_t item, bool second);
// True when there are more colors in that direction.
bool canScrollColors(const Bar& bar, bool forwards);
void scrollColors(Bar& bar, bool forwards);

}  // namespace fv
