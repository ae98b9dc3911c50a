// Guides are pulled out of the rulers, moved on the page and dropped beside it; so is the rulers' zero point.
#pragma once

#include "textedit/guides/guide_drawing.h"

namespace fv {

// HorizontalRuler, VerticalRuler or ZeroPoint, with the button down on a ruler. False when the page has no room for one
// more guide.
bool BeginRulerGuideDrag(GuideKind kind);
// Of the guide under the pointer. False: there is none.
bool BeginGuideMove();

// What a press on the page can take that is no object: a note, then a guide.
bool pressOnPageMark();

}  // namespace fv
