// The button at the corner of several selected objects, which joins them into a group.
#pragma once

#include <string>
#include <vector>

#include "drawing/object_drawers.h"
#include "platform/desktop/windows/canvas.h"

namespace fv {

void paintGroupButton(const DrawContext& context);

// False when the press is meant for the page.
bool pressGroupButton(const MouseEvent& press);
bool isOnGroupButton(Point view);
std::string groupButtonTip(Point view, Rect& area);

// Between two events: the button follows the selection and the pointer. True: it is another one.
bool refreshGroupButton();
std::vector<CanvasPart> groupButtonParts();  // for screen readers

}  // namespace fv
