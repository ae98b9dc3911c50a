// The embedded object that is edited in its place on the page. Its menus and tools stand around it in place of the
// program's until the user goes on with the page: by a press beside it, or any command but those that zoom.
#pragma once

#include "frame/page/embedded_server.h"
#include "platform/desktop/windows/event_loop.h"

namespace fv {

struct PageObject;

// Its canvas; the object ends an earlier one.
Canvas beginInPlace(PageObject& object, InPlaceObject brought);
void endInPlace();  // nothing without one

// ---- For the object meanwhile. What it says in the status line goes through SetStatusPrompt(EmbeddedPrompt).

// Room that its tools take at the left, top, right and bottom of the window's content, in pixels. Without any the
// program's docked bars stay. Where it lies is told again whenever the window changes.
void setToolSpace(const Rect& sides, std::function<void(const Rect& area)> placeTools);
// The object wants to stand elsewhere, or to be larger: pixels of the page view.
void moveInPlace(const Rect& place);

// ---- For the window around it

bool takesKeyInPlace(const KeyEvent& key, const EventTarget& target);
void placeInPlace();               // the page was scrolled or zoomed
Rect areaWithoutTools(Rect area);  // what is left of it for the page

}  // namespace fv
