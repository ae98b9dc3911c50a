// Which part of the page view an object covers, and painting it again.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// Document units: the object with what it draws beyond its bounds, and the same with its wrap outline.
Rect drawnRect(const PageObject& object);
Rect coveredRect(const PageObject& object);
// Device pixels: that with the object's marks.
Rect GetObjectInvalidRect(const PageObject* object);

void InvalidateObject(ObjectRef object);
void RepaintObjectNow(ObjectRef object);  // with all that lies above it

void RedrawSelection();

}  // namespace fv
