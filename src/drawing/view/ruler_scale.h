// Ticks and numbers of the rulers: which unit, how far apart, where.
#pragma once

#include <vector>

#include "drawing/view/view_mapping.h"
#include "platform/graphics/surface.h"
#include "shared/measurement_units.h"

namespace fv {

enum class RulerAxis { Horizontal, Vertical };

struct RulerTick {
  int position = 0;  // device pixels of the page view
  int level = 0;     // 0 the longest, with a number; 5 the shortest
  int number = 0;    // of level 0, without a sign
  friend bool operator==(const RulerTick&, const RulerTick&) = default;
};
// Of the part of the pasteboard that lies between two device pixels; the zero point is in document units.
std::vector<RulerTick> rulerTicks(RulerAxis axis, const ViewMapping& mapping, int from, int to, UnitType unit,
                                  int zeroPoint);

// From one number to the next in document units, and into how many parts the ticks divide it.
struct RulerStep {
  int length = 0;
  int parts = 1;
};
RulerStep rulerStep(RulerAxis axis, const ViewMapping& mapping, UnitType unit);

// Along the whole of the ruler, whose pixels are numbered like those of the page view.
void DrawRulerScale(Surface& surface, RulerAxis axis, const Rect& ruler);

}  // namespace fv
