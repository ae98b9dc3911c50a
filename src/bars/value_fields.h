// Fields of bars: styles, fonts, sizes, line widths, patterns. Each shows what the selection has and changes it.
#pragma once

#include "bars/bar.h"

namespace fv {

bool isField(const BarItem& item);

// Makes its control when there is none yet, and puts it in its place; one without room is hidden.
void placeField(Bar& bar, BarItem& item);
void hideFields(const std::vector<BarItem>& items);
// The selection's value, and whether it can be changed. What is being typed stays.
void refreshField(const Bar& bar, BarItem& item, bool enabled);

// What was typed is taken over. False when nothing was.
bool applyTypedValues();
bool isTypingValue();
void forgetTypedValues();

}  // namespace fv
