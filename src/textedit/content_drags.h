// Drags that change an attribute by the movement of the hidden pointer. Of a text the marked range stays and takes the
// value.
#pragma once

#include "shared/attribute_ids.h"

namespace fv {

bool BeginContentDrag(AttributeId attribute);
void ContentDragStep();
void EndContentDrag();
void CancelContentDrag();

}  // namespace fv
