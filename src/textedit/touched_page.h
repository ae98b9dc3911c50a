// Of two pages side by side the user works on the one whose objects he touches.
#pragma once

namespace fv {

// At a press, before anything is picked.
void goToTouchedPage();

}  // namespace fv
