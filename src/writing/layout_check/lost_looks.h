// What becomes of a text of its own, or of those in a frame, when the Web cannot show their looks. Each is an undo
// step.
#pragma once

#include "model/objects/objects.h"
#include "platform/desktop/windows/window.h"

namespace fv {

// False: the user thought better of it, and nothing changed.
bool fixLooks(PageObject& object, bool asksForFont, const Window& owner);
bool publishAsPicture(PageObject& object, const Window& owner);
void ignoreLostLooks(PageObject& object);

void registerWebFonts();  // the dialog that asks for one

}  // namespace fv
