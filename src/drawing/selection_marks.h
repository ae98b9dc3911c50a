// Handles, frames and rubber bands. They lie over the page view and are gone when they are drawn a second time.
#pragma once

#include <vector>

#include "drawing/mark_shape.h"
#include "model/layout_records.h"
#include "model/objects.h"

namespace fv {

// By the keys of a keypad, 7 the top left; a line has 7 at its start and 3 at its end.
struct Handle {
  int key = 0;
  Point middle;  // device pixels
};
std::vector<Handle> selectionHandles(const PageObject& object);

// Puts the marks of an object on the view; called again, takes them away as they were put, wherever the object is now.
void DrawObjectFrameMarks(PageObject* object);

void DrawPointHandle(Point document, bool filled);

// As the object is turned.
void DrawTransformedOutline(const PageObject* object);

// On the marks of any canvas, in its pixels.
void DrawDragRect(Surface& marks, const Rect& rect, int width);

// Lines in device pixels.
void DrawPenLine(Surface& surface, Point from, Point to, GuideKind guide);
enum class Dashes { Short = 2, Long = 3 };
void DrawRubberBand(Surface& surface, Point from, Point to, Color color, Dashes dashes = Dashes::Short);
void DrawDashedAxisLine(Surface& surface, bool horizontal, Point from, Point to, int dash, Color color);

}  // namespace fv
