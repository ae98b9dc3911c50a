// Line and Fill: the outline and the inside of the selected object.
#pragma once

namespace fv {

void registerLineAndFill();

}  // namespace fv
