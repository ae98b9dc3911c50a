// Of two pages side by side the user works on the one whose objects he touches.
#pragma once

#include <vector>

#include "model/objects/objects.h"
#include "model/tool_state.h"

namespace fv {

// What lies under the pointer, on whichever page.
PageObject* touchedInView(Tool tool);
// At a press, before anything is picked.
void goToTouchedPage();
// The same when Shift is held: what is touched there can be selected together with what is selected here.
void takeTouchedAlong();
void takeAlong(const std::vector<PageObject*>& objects);
// Of the two master pages the one on whose side he presses.
void goToTouchedMaster();
// Between events: what he has put or drawn on the other page is touched too, and stays selected. So it lies above what
// is there, text gives way to it, and it can be arranged among the objects of its page.
void goToPageOfSelection();
// At the end of a step that was made on two master pages: what it has made or moved repeats on the pages of that side.
void giveToMastersUnderThem();
// Before something is made there whose making goes on, as a text that is typed.
void goToPageAt(Point document);
// The pages stay where they are seen.
void goToOtherPageInView(PageNumber page);

// Where things come that have no place yet; on the fold only what is wider than a page.
Point middleInView(int width);

}  // namespace fv
