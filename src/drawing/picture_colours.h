// What becomes of a picture's own colours: exchanged one by one, drawn in the shades of one colour, made lighter, taken
// to a printing plate.
#pragma once

#include <unordered_map>

#include "drawing/object_drawers.h"
#include "platform/bytes.h"

namespace fv {

// As a picture's entry keeps them: from what to what.
using ExchangedColours = std::unordered_map<ColorValue, ColorValue>;
ExchangedColours exchangedColours(Bytes stored);

class PictureColours {
 public:
  PictureColours(const DrawContext& context, const PageObject& picture);

  bool changeNothing() const { return exchanged_.empty() && !base_ && tint_ == 100 && !plate_; }
  Color mapped(Color color) const;
  Image mapped(const Image& picture) const;

 private:
  ExchangedColours exchanged_;
  std::optional<Color> base_;  // black becomes this colour, white stays
  int tint_ = 100;
  const PlateColors* plate_;
};

// Draws on another surface in other colours. Both must live as long.
std::unique_ptr<Surface> makeRecolouringSurface(Surface& surface, const PictureColours& colours);

}  // namespace fv
