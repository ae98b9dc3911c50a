#pragma once

namespace fv {

void registerStylePalette();

}  // namespace fv
