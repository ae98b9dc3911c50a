// What colors become on one printing plate: grays, from the paper's white to ink that covers it.
#pragma once

#include "drawing/object_drawers.h"
#include "drawing/printing/plates.h"
#include "shared/color_arithmetic.h"

namespace fv {

// For one object. What has no ink here covers what lies below it with white.
class ObjectOnPlate final : public PlateColors {
 public:
  // On bare paper white would be lost work.
  ObjectOnPlate(const Plate& plate, bool onBarePaper);

  std::optional<Color> onPlate(ColorValue color, PatternCode pattern, int tint) const override;
  Color pixelOnPlate(Color pixel) const override;
  int ownInk() const override;

  bool leftInk() const { return leftInk_; }

 private:
  Plate plate_;
  InkRules rules_;
  bool covers_;           // what has no ink is drawn white
  bool overprintsBlack_;  // it is added to what lies below it
  bool onBarePaper_;
  mutable bool leftInk_ = false;
};

}  // namespace fv
