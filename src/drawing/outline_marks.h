// The outlines that text wraps around: their line on the page, and their points while they are edited.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

// Where the outline stands, turned with its owner.
std::vector<Point> CopyWrapOutlinePoints(const PageObject* outline);

// The area of a hot spot, which shows nothing else, and that only to whoever lays out the page.
void drawHotSpot(const DrawContext& context, const std::vector<Point>& corners);

void DrawWrapOutline(const DrawContext& context, PageObject& outline);

// Puts line and points of an edited outline on the view; called again, takes them away.
void DrawOutlineHandles(const PageObject* outline);

// What moves with a point that is dragged: its neighbours and the lines between them. Points are counted from 1.
std::vector<int> pointsAround(int picked, int count, int outlineEditState);
// Shown as it is now in place of what was shown before; 0 takes it away.
void TrackOutlinePoint(const PageObject* outline, int picked);

}  // namespace fv
