#pragma once

namespace fv {

// All wizards of this folder.
void registerWizards();

}  // namespace fv
