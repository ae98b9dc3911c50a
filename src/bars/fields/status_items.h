// Texts of the status line: zoom and page, the hint or how far long work has come, frame and object.
#pragma once

#include <string>

#include "bars/item_sizes.h"

namespace fv {

std::string statusText(int type);
void paintStatusItem(Surface& surface, const Rect& place, int type, bool hover);

// Zoom and page are changed by a click on them. While pages are shown as they print, all of the line leads back.
bool canPressStatus(int type);
void pressStatus(int type);
int promptOfStatus(int type);  // the command whose prompt says what that does

}  // namespace fv
