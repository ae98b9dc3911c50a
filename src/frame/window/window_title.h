// Where the user is: the title of the main window, and the texts of the panes that name zoom, page, frame and object.
#pragma once

#include <string>

namespace fv {

struct PageObject;

void UpdateMainWindowTitle();

enum class StatusPane : int { Zoom = 500, Page = 501, Frame = 524, Object = 525 };
std::string GetStatusItemText(StatusPane pane);
std::string kindOfObject(const PageObject* object);  // as the status line says it

}  // namespace fv
