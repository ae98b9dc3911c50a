// Of two pages side by side the user works on the one whose objects he touches.
#pragma once

#include "model/types.h"

namespace fv {

// At a press, before anything is picked.
void goToTouchedPage();
// Between events: what he has put or drawn on the other page is touched too, and stays selected. So it lies above what
// is there, text gives way to it, and it can be arranged among the objects of its page.
void goToPageOfSelection();
// Before something is made there whose making goes on, as a text that is typed.
void goToPageAt(Point document);
// The pages stay where they are seen.
void goToOtherPageInView(PageNumber page);

}  // namespace fv
