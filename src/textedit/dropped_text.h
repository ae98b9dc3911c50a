// A free text that is moved with F2 or F4 held runs on in the frame on which it is dropped.
#pragma once

#include "model/objects.h"

namespace fv {

// Marks the frame under the pointer that would take the text that is dragged, and takes the mark away again; the
// pointer says the same.
void showDropTarget();
void hideDropTarget();

// The box of that frame.
PageObject* dropTarget();

// Behind the text that lies under the pointer, else at the end of the frame's story. The frame is selected afterwards.
void dropIntoFrame(PageObject* text, PageObject* box);

}  // namespace fv
