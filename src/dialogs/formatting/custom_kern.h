// How far the two letters at the caret stand apart.
#pragma once

namespace fv {

void registerCustomKern();

}  // namespace fv
