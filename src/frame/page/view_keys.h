// What the keys do on the page: they type, move the caret, nudge what is selected, delete and cancel; they go from
// object to object, into a text and out of it.
#pragma once

#include <string>

#include "model/types.h"
#include "platform/desktop/windows/events.h"

namespace fv {

bool isKeyOfDrags(Key key);                 // ends one without a change, or changes how it is done
bool handleViewKey(const KeyEvent& event);  // true: no character follows
bool handleViewCharacter(const CharacterEvent& event);
void handleViewFocus(const FocusEvent& event);

// Letters that wait already are written in one go with the one before them: up to 80 together with those that the
// buffer has from its start. How many were added.
int collectTypedAhead(std::string& typed, int start);

}  // namespace fv
