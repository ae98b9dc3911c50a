// Edit Colors: the publication's named colors, and the choice of one for the selection.
#pragma once

namespace fv {

void addColorCommands();

}  // namespace fv
