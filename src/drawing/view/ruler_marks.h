// What moves on the rulers: the extent of the selection and the place of the pointer. All places are pixels of the page
// view, in which the rulers lie.
#pragma once

#include <optional>

#include "drawing/view/ruler_scale.h"
#include "platform/graphics/region.h"

namespace fv {

Rect rulerRect(RulerAxis axis);  // empty without a ruler

// The band of a document rectangle on a ruler.
Rect GetRulerSelectionRect(RulerAxis axis, const Rect& ruler, const Rect& document);
std::optional<Rect> shownRulerBand(RulerAxis axis);

// The selection's extent, or that of the rectangle that is being dragged.
enum class RulerUpdate { Hide = 1, Selection = 2, Tracking = 4 };
void UpdateRulers(RulerUpdate what, const std::optional<Rect>& dragged = {});
void invalidateRulers();
// From the top left of the page; the grid goes along.
void moveRulerOrigin(Point origin);

void DrawRulerPointerMarks(std::optional<Point> pointer);  // none: outside the page view

// What the canvas of a ruler does when it is to be painted.
void PaintRuler(RulerAxis axis, const Region& region);

// Where the rulers meet.
Rect GetRulerOriginBox();
void UpdateRulerLayout();

}  // namespace fv
