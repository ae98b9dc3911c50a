// What the codes of a story do to the attributes at the cursor.
#pragma once

#include "text/text_state.h"

namespace fv {

// Applies the code at the cursor.
void StoryCodeInterpreter(TextState& state);

// The values that follow from others: width size, leading and space below.
void updateEffectiveValues(TextAttributes& attributes, const PageObject* text);

}  // namespace fv
