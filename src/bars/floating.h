// Bars that float: small windows with a caption, as large as their rows of items ask.
#pragma once

#include "bars/bar.h"

namespace fv {

// The sizes that it can have, one for each number of rows, the narrowest first.
std::vector<Size> floatingSizes(const Bar& bar);
// The nearest of them.
Size SnapFloatingSize(const Bar& bar, Size wanted, bool byHeight = false);

Size floatingSize(const Bar& bar);  // as it floated last, or would the first time

// Puts its window where the bar says. The first time it gets a place of its own, below the others that float there.
void placeFloatingBar(Bar& bar);
void KeepBarOnScreen(Bar& bar);

// The window is larger than the bar by its shadow.
Rect floatingFace(const Bar& bar);  // of its canvas

enum class RollUp { ByUser, ByItself };
void ToggleBarCollapsed(Bar& bar, RollUp by = RollUp::ByUser);

}  // namespace fv
