// Which part of the page view an object covers with its marks, and its painting again.
#pragma once

#include "model/objects.h"

namespace fv {

// Device pixels: the object, its wrap outline, its line and its marks.
Rect GetObjectInvalidRect(const PageObject* object);

void InvalidateObject(ObjectRef object);
void ValidateObject(const PageObject* object);
void RepaintObjectNow(PageObject* object);
void RedrawObject(PageObject* object);

// Which of the selected object and its working copy shows for this one paint.
enum class MarkMode {
  Neither = 200,
  Copy = 201,
  Selected = 202,
  NeitherNow = 204,
  GroupHidden = 205,
  MembersHidden = 206
};
void DrawSelectionMarks(PageObject* object, MarkMode mode);
void RedrawSelection();

}  // namespace fv
