// Which part of the page view an object covers, and painting it again.
#pragma once

#include "model/objects.h"

namespace fv {

// Document units: the object with what it draws beyond its bounds, and the same with its wrap outline.
Rect drawnRect(const PageObject& object);
Rect coveredRect(const PageObject& object);
// Device pixels: that with the object's marks.
Rect GetObjectInvalidRect(const PageObject* object);

void InvalidateObject(ObjectRef object);
void ValidateObject(const PageObject* object);
void RepaintObjectNow(ObjectRef object);  // with all that lies above it
inline void RedrawObject(ObjectRef object) { RepaintObjectNow(object); }

// Which of the selected object and its working copy show in one paint; they are as before when it is over.
enum class MarkMode { Neither = 200, Copy = 201, Selected = 202, None = 204, GroupWithoutMembers = 205 };
void DrawSelectionMarks(PageObject* object, MarkMode mode);
void RedrawSelection();

}  // namespace fv
