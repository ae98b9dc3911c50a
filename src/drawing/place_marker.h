// The picture of an object that moves with the pointer.
#pragma once

#include "model/objects.h"

namespace fv {

// Lays the object over the view at half strength, where it would stand now, in place of the one before. It is drawn
// anew only when its size changes.
void DrawObjectPlaceMarker(PageObject* object);
void HideObjectPlaceMarker();

}  // namespace fv
