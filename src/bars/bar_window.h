// Bars on the screen: painted, pressed, docked around the page.
#pragma once

#include "bars/bar.h"
#include "platform/desktop/window.h"

namespace fv {

void createBars(const Window& window);
void destroyBars();

// Around what is left for the page view.
void layOutBars(Rect& free);
void showBar(Bar& bar, bool shown);

// Notes that bars may show something old; what differs is painted when nothing else is to be done.
void noteOldBars();
void refreshBars();

}  // namespace fv
