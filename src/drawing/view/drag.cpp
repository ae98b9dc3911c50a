#include "drawing/view/drag.h"

#include <utility>

#include "shared/program_state.h"

namespace fv {

namespace {
struct RunningDrag {
  std::shared_ptr<Drag> drag;  // shared with a call that is under way while another drag takes its place
};
std::shared_ptr<Drag>& running() { return session().part<RunningDrag>().drag; }
}  // namespace

Drag* runningDrag() { return running().get(); }
DragKind runningDragKind() { return running() ? running()->kind() : DragKind::None; }

bool isSelectionDragged() {
  const DragKind kind = runningDragKind();
  return kind >= DragKind::Move && kind <= DragKind::Scroll;
}

bool isPlaceAwaited() {
  const DragKind kind = runningDragKind();
  return kind == DragKind::Place || kind == DragKind::PlaceText;
}

bool isNoteHanging() { return runningDragKind() == DragKind::Note && !programState().pageView.hasCapture(); }

void startDrag(std::shared_ptr<Drag> drag) {
  running() = drag;
  if (drag->holdsPointer()) programState().pageView.capture();
  drag->begin();
}

void stepDrag(Point document) {
  toolState().currentPoint = document;
  if (const std::shared_ptr<Drag> drag = running()) drag->step(document);
}

static std::shared_ptr<Drag> takeDrag() {
  std::shared_ptr<Drag> drag = std::exchange(running(), nullptr);
  const Canvas& view = programState().pageView;
  if (drag && view && view.hasCapture()) view.releaseCapture();
  return drag;
}

void endDrag() {
  if (const std::shared_ptr<Drag> drag = takeDrag()) drag->end();
}

void cancelDrag() {
  if (const std::shared_ptr<Drag> drag = takeDrag()) drag->cancel();
}

}  // namespace fv
