// The Table of Contents Wizard and the Index Wizard: twins that ask where the list goes and what it shows.
#pragma once

namespace fv {

void registerContentsWizards();

}  // namespace fv
