// Page Setup: size, margins and columns of the publication's pages.
#pragma once

namespace fv {

void registerPageSetup();

}  // namespace fv
