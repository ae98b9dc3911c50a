// Drags of what lies over the page and is no object: guides, the rulers' zero point, notes, points of outlines.
#pragma once

#include "drawing/view/drag.h"
#include "platform/desktop/windows/pointer.h"

namespace fv {

class MarkDrag : public Drag {
 public:
  explicit MarkDrag(DragKind kind, PointerShape pointer = PointerShape::Move) : kind_(kind), pointer_(pointer) {}
  DragKind kind() const override { return kind_; }
  void begin() override;
  void step(Point document) override;
  void end() override;
  void cancel() override;

 protected:
  virtual Point place() const = 0;  // where the mark stands
  virtual void moveTo(Point place) = 0;
  virtual void show() const = 0;
  virtual void hide() const = 0;
  virtual bool followsPointer() const { return false; }  // the view goes on beyond its edge
  virtual void release() = 0;
  virtual void giveUp() {}

 private:
  void leave() const;

  const DragKind kind_;
  const PointerShape pointer_;
  const Point press_ = toolState().pressPoint;
  Point start_;
};

}  // namespace fv
