// Which plates are printed, and how their inks lie on the paper.
#pragma once

namespace fv {

void registerColorSeparations();

}  // namespace fv
