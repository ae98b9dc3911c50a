#include "drawing/drawing_tools.h"

#include <utility>

#include "drawing/drawing_state.h"
#include "shared/color_arithmetic.h"

namespace fv {

Pen GetThinPen(bool dotted, Color color) { return {dotted ? PenStyle::Dotted : PenStyle::Solid, color, 1}; }

Brush GetFillBrush(PatternCode pattern, int tint, Color color) {
  return pattern == PatternCode::White ? Brush::solid(White) : brushOf(pattern, TintColor(color, tint));
}

}  // namespace fv
