// Selecting by a rectangle that is drawn over the page.
#pragma once

#include "model/edit_state.h"

namespace fv {

// Fills the drag slots; the press point is the first corner. With Shift only objects of the selection's kind are taken.
void startMarquee(bool sameKind = false);

// All objects of the page that lie inside, and can be selected.
void selectInside(const Rect& area, ObjectKindCode kind = ObjectKindCode::None);
void SelectAllObjects();

}  // namespace fv
