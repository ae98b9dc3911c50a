// Items of bars that show several lines: help on what is under the pointer, the properties of the selection, the guide,
// the designs of the Portfolio. Each paints a canvas of its own.
#pragma once

#include "bars/bar.h"

namespace fv {

bool isPaintedPanel(int type);
Canvas createPanel(const Bar& bar, int type);  // the bar owns it
void refreshPanel(const BarItem& item);        // what it shows may have changed

}  // namespace fv
