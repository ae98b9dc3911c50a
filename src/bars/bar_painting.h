// What bars look like.
#pragma once

#include "bars/bar.h"
#include "bars/fields/color_bar.h"
#include "bars/item_layout.h"
#include "bars/item_states.h"
#include "platform/desktop/look/bar_painter.h"

namespace fv {

std::string nameOfBarItem(const BarItem& item);  // as its tip says
std::string nameOfCaptionButton(CaptionButton button);
int shownTab(const Bar& bar);  // of the properties
std::vector<std::string> tabNames();

// A control stands for itself, but in a picture of its bar.
void PaintBarItem(Surface& surface, const Bar& bar, std::size_t item, const Rect& place, const FaceState& state,
                  const ColorInUse& color);

void paintBar(const BarRef& bar, const Region& region);  // on its canvas
void invalidateItem(const Bar& bar, std::size_t item);
// As it would look on that side, while it is dragged there.
void paintBarPicture(Surface& surface, const Bar& bar, DockSide side, const Rect& place);

}  // namespace fv
