// Pens and brushes by the numbers that objects keep, and the device that drawers write to.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

Pen GetThinPen(bool dotted, Color color);
// Samples in lists and dialogs; objects take theirs from patternBrush, which knows plates too.
Brush GetFillBrush(PatternCode pattern, int tint, Color color);

}  // namespace fv
