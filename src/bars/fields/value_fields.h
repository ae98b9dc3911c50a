// The fields of bars: made where they are first seen, kept up to date with the selection, and heard by it. What they
// show and change is told in bar_fields.h.
#pragma once

#include "bars/bar.h"

namespace fv {

// Makes its control when there is none yet, and puts it in its place; one without room is hidden.
void placeField(Bar& bar, BarItem& item);
void hideFields(const std::vector<BarItem>& items);
// The selection's value, and whether it can be changed. What is being typed stays.
void refreshField(Bar& bar, BarItem& item, bool enabled);

// What was typed is taken over. False when nothing was.
bool applyTypedValues();
bool isTypingValue();
void forgetTypedValues();
void changeFieldOfMenu(int item);  // it shows another value from now on
Control typedField(int item);      // while it holds a value of the user's; none: another one does

}  // namespace fv
