// The menu bar of the browser, and the menus that open over a picture and beside the pictures.
#pragma once

#include "platform/desktop/windows/menu.h"
#include "platform/desktop/windows/window.h"

namespace fv::companions {

void giveMenus(const Window& window);
void openMenus();                      // the first one, for the arrow keys
void openContextMenu(Point onScreen);  // of the selected picture, or of the place between pictures

}  // namespace fv::companions
