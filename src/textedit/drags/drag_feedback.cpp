#include "textedit/drags/drag_feedback.h"

#include "drawing/page_marks.h"
#include "drawing/pages/place_marker.h"
#include "drawing/view/drag.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_marks.h"
#include "model/objects/object_geometry.h"

namespace fv {

static bool changesContents() { return runningDragKind() == DragKind::Crop || runningDragKind() == DragKind::Scroll; }

// Of a group that is sized the frame has to do: its members stay where they are until the end.
static bool showsFrameAlone(const PageObject& object) {
  return object.isGroup() && (runningDragKind() == DragKind::Size || runningDragKind() == DragKind::Turn);
}

void showDragFeedback(PageObject* object) {
  if (!object) return;
  if (showsFrameAlone(*object)) {
    showMark(MarkKind::DragFeedback, NoObject, [edge = placeEdge(*object)](Surface& marks) {
      drawPlaceEdge(marks, viewMapping(), edge, {PenStyle::Solid, pageMarks.selection});
    });
    return;
  }
  if (changesContents()) return DrawCropMarker(object);
  DrawObjectPlaceMarker(object,
                        runningDragKind() == DragKind::Turn ? PlaceMarkerPicture::Changed : PlaceMarkerPicture::Same);
}

void hideDragFeedback() {
  hideMark(MarkKind::DragFeedback);
  HideObjectPlaceMarker();
}

void showOldPlace(const PageObject* object) {
  if (changesContents()) return;  // all of the object is in sight
  if (!object) return;
  showMark(MarkKind::ExtraFeedback, NoObject, [edge = placeEdge(*object)](Surface& marks) {
    drawPlaceEdge(marks, viewMapping(), edge, {PenStyle::Dotted, pageMarks.frames});
  });
}

void hideOldPlace() { hideMark(MarkKind::ExtraFeedback); }

}  // namespace fv
