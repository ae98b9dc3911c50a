// Bars on the screen: painted, pressed, docked around the page.
#pragma once

#include "bars/bar.h"
#include "platform/desktop/window.h"

namespace fv {

void createBars(const Window& window, BarOwner owner = BarOwner::Main);
void destroyBars(BarOwner owner = BarOwner::Main);

// Around what is left for the page view, or the text.
void layOutBars(Rect& free, BarOwner owner = BarOwner::Main);
void showBar(Bar& bar, bool shown);

// Notes that bars may show something old; what differs is painted when nothing else is to be done.
void noteOldBars();
bool refreshBars();  // whether something is to be painted

}  // namespace fv
