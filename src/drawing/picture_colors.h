// What becomes of a picture's own colors: exchanged one by one, drawn in the shades of one color, made lighter, taken
// to a printing plate.
#pragma once

#include <unordered_map>

#include "drawing/object_drawers.h"
#include "platform/files/bytes.h"

namespace fv {

// As a picture's entry keeps them: from what to what.
using ExchangedColors = std::unordered_map<ColorValue, ColorValue>;
ExchangedColors exchangedColors(Bytes stored);

class PictureColors {
 public:
  PictureColors(const DrawContext& context, const PageObject& picture);

  bool changeNothing() const { return exchanged_.empty() && !base_ && tint_ == 100 && !plate_; }
  Color mapped(Color color) const;
  Image mapped(const Image& picture) const;

 private:
  Color recolored(Color color) const;
  Color pixel(Color color) const;

  ExchangedColors exchanged_;
  std::optional<Color> base_;  // black becomes this color, white stays
  int tint_ = 100;
  const PlateColors* plate_ = nullptr;  // of a picture in its own colors; else the base is a gray of the plate
};

// Draws on another surface in other colors. Both must live as long.
std::unique_ptr<Surface> makeRecoloringSurface(Surface& surface, const PictureColors& colors);

}  // namespace fv
