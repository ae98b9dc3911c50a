// Line objects, other lines with a style of their own, and the samples of lines and colors in lists.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

void DrawLineObject(const DrawContext& context, PageObject& line);
void DrawLineGhost(const DrawContext& context, PageObject& line);  // thin

void DrawStyledLine(const DrawContext& context, const LineGeometry& line, const LineStyle& style);

// The area of a line in device pixels, to be filled by the winding rule.
Path lineArea(const ViewMapping& mapping, const LineGeometry& line, const LineStyle& style);

// Into the middle of the rectangle, as high as the line is thick; at least 2 pixels.
void DrawLineKindSample(Surface& surface, int lineKind, const Rect& rect, int height, Color color);
void DrawColorSample(Surface& surface, PatternCode pattern, int tint, Color color, const Rect& rect);

}  // namespace fv
