// Text is made as large as its frames allow, or a step larger or smaller.
#pragma once

namespace fv {

// The story of the selected frame or text fills all its frames. False when nothing was changed.
bool AutoFit();

enum class TextSizeStep { Shrink, Enlarge };
bool ShrinkEnlargeText(TextSizeStep step, bool doubleClick = false);

}  // namespace fv
