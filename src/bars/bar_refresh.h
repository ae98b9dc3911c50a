// Bars brought up to date with the selection and all else that they show.
#pragma once

#include "bars/bar.h"
#include "bars/fields/color_bar.h"
#include "bars/item_states.h"

namespace fv {

// Notes that bars may show something old; what differs is painted when nothing else is to be done.
void noteOldBars();
// A changed hint is seen at once while long work goes on.
void refreshHint();
bool refreshBars();  // whether something is to be painted

ItemState stateNow(const Bar& bar, const BarItem& item, const MenuFacts& facts = menuFacts());

// As of the last refresh.
ItemState shownState(const Bar& bar, std::size_t item);
const ColorInUse& shownColor(const Bar& bar);
bool wasRefreshed(const Bar& bar);
void forgetShown(const Bar& bar);

}  // namespace fv
