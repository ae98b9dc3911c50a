// One drag of the selected object, by the mouse or by keys: its working copy follows, and takes its place at the end.
#pragma once

#include <utility>

#include "drawing/view/drag.h"
#include "model/objects/object_transforms.h"
#include "platform/desktop/windows/pointer.h"
#include "textedit/drags/keyboard_steps.h"
#include "textedit/edit_step.h"
#include "textedit/guides/snapping.h"

namespace fv {

// How the user goes about it.
struct DragHand {
  NudgeCode nudge = NudgeCode::None;  // none: the mouse
  bool constrained = false;           // Shift is held
};

// Of an object or of a frame.
class SelectionDrag : public Drag {
 public:
  SelectionDrag(const Transform& transform, EditStep step, const DragHand& hand)
      : transform_(transform), step_(std::move(step)), hand_(hand), press_(toolState().pressPoint), previous_(press_) {}
  DragKind kind() const override { return transform_.kind; }
  bool holdsPointer() const override { return !byKeys(); }
  bool byKeys() const { return hand_.nudge != NudgeCode::None; }
  NudgeCode nudge() const { return hand_.nudge; }
  const DragParams& reached() const { return running_; }
  PointerShape pointer() const { return pointer_; }
  void constrain(bool on);

 protected:
  // The way of the pointer since the press, of which Shift leaves a move only the axis that it follows more.
  Point wayTo(Point document);

  Transform transform_;
  EditStep step_;  // recorded before whatever was made for the drag
  DragHand hand_;
  PointerShape pointer_ = PointerShape::Move;
  const Point press_;
  Point previous_;      // of the step before
  DragParams running_;  // where the pointer or the keys have brought it, before guides and limits
  FreeAxes axes_ = FreeAxes::Both;
};
SelectionDrag* selectionDrag();  // that runs

struct ObjectDragOptions {
  DragHand hand;
  bool relative = false;  // the object goes by the pointer's way, not to the pointer
  bool creates = false;   // it is new: without the drag it would not be there
  bool slanted = false;   // a line in steps of 45 degrees
  PointerShape pointer = PointerShape::Move;
};
// Of the selected object.
void BeginObjectDrag(const Transform& transform, EditStep step, const ObjectDragOptions& options = {});

// Hundredths of a degree by which the pointer went round the centre.
int turnBetween(Point centre, Point from, Point to);

}  // namespace fv
