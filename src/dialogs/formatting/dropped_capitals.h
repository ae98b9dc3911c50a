// The sheet Dropped Caps: the page that is left with OK says whether a paragraph begins with a large letter.
#pragma once

namespace fv {

void registerDroppedCapitals();

}  // namespace fv
