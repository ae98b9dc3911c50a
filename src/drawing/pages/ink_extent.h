// How far the ink of an object reaches, for pictures that end where it ends.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// Document units. Turned shapes count as they lie on the page; texts and pictures cover at least
// their bounds.
Rect inkExtent(PageObject& object);

}  // namespace fv
