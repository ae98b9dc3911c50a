// What shows of an object while it is dragged: the object itself, pale, and the place that it left.
#pragma once

#include "model/objects/objects.h"

namespace fv {

void showDragFeedback(PageObject* object);
void hideDragFeedback();
void showOldPlace(const PageObject* object);
void hideOldPlace();

}  // namespace fv
