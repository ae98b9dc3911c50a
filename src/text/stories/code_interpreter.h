// What the codes of a story do to the attributes at the cursor.
#pragma once

#include "text/stories/text_state.h"

namespace fv {

// Applies the code at the cursor. Marks that say nothing about the text's look must not come here.
void StoryCodeInterpreter(TextState& state);
bool isInterpreted(StoryCode code);

// The attribute that a code with one plain argument sets; null for all others.
using AttributeField = std::int16_t TextAttributes::*;
AttributeField attributeField(StoryCode code);

// The values that follow from others: width size, leading and space below.
void updateEffectiveValues(TextAttributes& attributes);

// AutoFit and Shrink/Enlarge change sizes, spacing and offsets: groups of FramePageFlags, each with a scale in
// thousandths. Gives a code's value at the scale of one group; the codes of other groups stay.
std::int16_t scaledCodeValue(StoryCode code, std::int16_t value, std::uint32_t group, int scale);
// All groups, at the scales that are tried on the text just now.
void scaleAttributes(TextAttributes& attributes, const PageObject* text);

}  // namespace fv
