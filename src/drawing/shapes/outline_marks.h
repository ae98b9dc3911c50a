// The outlines that text wraps around: their line on the page, and their points while their object is selected.
#pragma once

#include <optional>

#include "drawing/object_drawers.h"
#include "drawing/view/view_marks.h"

namespace fv {

// Where the outline stands, turned with its owner.
std::vector<Point> CopyWrapOutlinePoints(const PageObject* outline);

// The area of a hot spot, which shows nothing else, and that only to whoever lays out the page.
void drawHotSpot(const DrawContext& context, const std::vector<Point>& corners);

void DrawWrapOutline(const DrawContext& context, PageObject& outline);

// The point that was pressed last; it is filled, and Delete means it.
struct PickedPoint {
  ObjectId outline;
  int index = 0;
};
std::optional<PickedPoint>& pickedOutlinePoint();

// Line and points of the selected object's outline, which can be changed by them.
MarkDrawer outlineMarks(const PageObject& outline);

}  // namespace fv
