// A change of the selection's attributes: one undo step, texts placed anew and one redraw, whatever is changed inside.
#pragma once

#include "model/attributes.h"

namespace fv {

void BeginSelectionChange(AttributeId id);
void EndSelectionChange(AttributeId id);
void CancelSelectionChange();  // everything is as it was before

// The three in one. Whether something changed; otherwise there is no undo step.
bool changeSelection(AttributeId id, const AttributeValue& value);

}  // namespace fv
