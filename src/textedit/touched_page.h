// Of two pages side by side the user works on the one whose objects he touches.
#pragma once

#include "model/types.h"

namespace fv {

// At a press, before anything is picked.
void goToTouchedPage();
// The pages stay where they are seen.
void goToOtherPageInView(PageNumber page);

}  // namespace fv
