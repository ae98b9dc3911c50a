// Designs of the Portfolio are renamed, found and deleted.
#pragma once

namespace fv {

void addDesignCommands();

}  // namespace fv
