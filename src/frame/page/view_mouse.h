// What the mouse does on the page, by tool.
#pragma once

#include "platform/desktop/windows/events.h"

namespace fv {

void handleViewMouse(const MouseEvent& event);
void openObjectMenu(Point screen);  // for the selection

// The hand: the page follows the pointer while the button is held, whatever the tool.
void setPanning(bool on);
bool isPanning();

}  // namespace fv
