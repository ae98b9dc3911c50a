// The marks that lie over the page view at present: handles, feedback of a drag, a dragged guide, rubber bands. A paint
// takes away what lies in its region and brings it back from here, so a mark stays until it is hidden.
#pragma once

#include <functional>

#include "model/types.h"
#include "platform/graphics/region.h"
#include "platform/graphics/surface.h"

namespace fv {

enum class MarkKind {
  Handles,
  OutlinePoints,
  DragFeedback,
  ExtraFeedback,
  Guide,
  RubberBand,
  Highlight,
  PlaceMarker,
  LinkTarget,
  Reached
};

// Draws the mark where it belongs under the present mapping: twice the same until the view moves.
using MarkDrawer = std::function<void(Surface& marks)>;

// A mark of the same kind and object gives way.
void showMark(MarkKind kind, ObjectId object, MarkDrawer draw);
void hideMark(MarkKind kind, ObjectId object = NoObject);
void hideMarks(MarkKind kind);  // of all objects, also of those that are gone
bool isMarkShown(MarkKind kind, ObjectId object = NoObject);

// At the end of a paint of the page view.
void paintMarks(const Region& region);

}  // namespace fv
