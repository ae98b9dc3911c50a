// What a screen reader finds on the page.
#pragma once

#include <string>

#include "model/objects/objects.h"
#include "platform/desktop/windows/canvas_text.h"

namespace fv {

std::string spokenObject(PageObject& object);  // its kind, first words, place and size
CanvasText spokenText();                       // that is edited

// After a change of the objects or the selection, which has the focus.
void tellPage();
void tellPageAgain();   // though nothing has changed
void tellEditedText();  // between two events

}  // namespace fv
