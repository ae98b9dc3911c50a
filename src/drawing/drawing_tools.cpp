#include "drawing/drawing_tools.h"

#include <utility>

#include "drawing/drawing_state.h"
#include "shared/color_arithmetic.h"

namespace fv {

Pen GetThinPen(bool dotted, Color color) { return {dotted ? PenStyle::Dotted : PenStyle::Solid, color, 1}; }

Brush GetFillBrush(PatternCode pattern, int tint, Color color) {
  return pattern == PatternCode::White ? Brush::solid(White) : brushOf(pattern, TintColor(color, tint));
}

bool SetDCMapping(Surface& surface, const RectF& target, const RectF& source) {
  if (source.width() == 0 || source.height() == 0 || target.width() == 0 || target.height() == 0) return false;
  const double x = target.width() / source.width(), y = target.height() / source.height();
  surface.setMapping({x, 0, 0, y, target.left - source.left * x, target.top - source.top * y});
  return true;
}

}  // namespace fv
