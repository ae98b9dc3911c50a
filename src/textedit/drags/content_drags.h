// Values of the selection that are changed by moving the mouse: the pointer is hidden, and its way is added to the
// attribute. In an edited text the marked letters take it.
#pragma once

#include "shared/attribute_ids.h"

namespace fv {

// False when the selection has no such attribute, or one that is no number. Escape restores what was there.
bool startAttributeDrag(AttributeId id);

// What pixels to the right, since the last step, add to the value.
int attributeChange(AttributeId id, int movement);

}  // namespace fv
