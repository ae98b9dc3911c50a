// What becomes of a picture's own colors: exchanged one by one, drawn in the shades of one color, made lighter, taken
// to a printing plate.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "drawing/object_drawers.h"
#include "platform/files/bytes.h"

namespace fv {

// As a picture's entry or an embedded object keeps them: from what to what.
using ExchangedColors = std::unordered_map<ColorValue, ColorValue>;
ExchangedColors exchangedColors(Bytes stored);
Bytes storedColorMap(const PageObject& picture);

struct ExchangedColor {
  ColorValue from = BlackValue;
  ColorValue to = BlackValue;
  std::uint16_t place = 0;  // among the colors of the picture
  std::uint16_t entry = 0;  // of the publication's color table
};
std::vector<std::uint8_t> storeExchangedColors(std::span<const ExchangedColor> colors);

// What brings a bitmap onto paper as it is on the screen.
struct PrintTone {
  int brightness = 0, contrast = 0;  // -100 to 100
  double gamma = 0;                  // 0: as it is
  friend bool operator==(const PrintTone&, const PrintTone&) = default;
};

class PictureColors {
 public:
  PictureColors(const DrawContext& context, const PageObject& picture);
  explicit PictureColors(ExchangedColors colors) : exchanged_(std::move(colors)), plate_(nullptr) {}

  bool changeNothing() const { return exchanged_.empty() && !base_ && tint_ == 100 && !plate_ && tone_ == PrintTone(); }
  Color mapped(Color color) const;
  Image mapped(const Image& picture) const;

 private:
  Color recolored(Color color) const;
  Color pixel(Color color) const;

  ExchangedColors exchanged_;
  std::optional<Color> base_;  // black becomes this color, white stays
  int tint_ = 100;
  PrintTone tone_;
  const PlateColors* plate_ = nullptr;  // of a picture in its own colors; else the base is a gray of the plate
};

// What black and white of a picture of 1 bit become; white may let the page through.
BlitStyle colorsOfBits(const PageObject& picture, const PictureColors& colors);
// Whether it leaves out one of its colors.
bool hasClearColor(const PageObject& picture);

// Draws on another surface in other colors. Both must live as long.
std::unique_ptr<Surface> makeRecoloringSurface(Surface& surface, const PictureColors& colors);

}  // namespace fv
