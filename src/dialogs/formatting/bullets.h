// The sheet Bullets and Numbering: the page that is left with OK says what stands in front of a paragraph.
#pragma once

namespace fv {

void registerBullets();

}  // namespace fv
