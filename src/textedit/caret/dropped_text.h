// A free text that is moved with F2 or F4 held runs on in the frame on which it is dropped.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// The box of the frame under the pointer that would take the selected text if it was let go now.
PageObject* frameForDroppedText();

// While a text is dragged that frame is marked, and the pointer says the same.
void showDropTarget();
void hideDropTarget();

// Behind the text that lies under the pointer, else at the end of the frame's story. The frame is selected afterwards.
void dropIntoFrame(PageObject* text, PageObject* box);

}  // namespace fv
