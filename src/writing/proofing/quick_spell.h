// One typed word is checked.
#pragma once

namespace fv {

void registerQuickSpell();

}  // namespace fv
