// Levels, clip, mapping, pen rule and grid: what all kinds of surface keep in the same way.
#pragma once

#include <memory>
#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

// One call that narrowed the clip, after those before it. Kinds of surface that clip by outlines go back along them.
struct ClipStep {
  std::shared_ptr<const ClipStep> before;
  Path outline;  // device pixels
  FillRule rule = FillRule::Alternate;
  ClipMode mode = ClipMode::Intersect;
  bool wholePixels = false;  // no pixel is cut
  bool rectangle = false;    // all steps up to here leave one rectangle of whole pixels
  Rect bounds;               // of what they leave, cut pixels too
  int depth = 1;
  mutable std::shared_ptr<const void> prepared;  // what a kind of surface made of it and all before
};

class StatefulSurface : public Surface {
 public:
  int save() override;
  void restore(int level) override;
  void clipRect(const RectF& rect, ClipMode mode) override;
  void clipPath(const Path& path, FillRule rule, ClipMode mode) override;
  void clipRegion(const Region& region) override;
  void resetClip(int level) override;
  Rect clipBox() const override;
  bool isVisible(const Rect& rect) const override;
  void setMapping(const Matrix& matrix) override { state_.mapping = matrix; }
  Matrix mapping() const override { return state_.mapping; }
  void setRule(PenRule rule) override { state_.rule = rule; }
  PenRule rule() const override { return state_.rule; }
  void setBrushGrid(const BrushGrid& grid) override { state_.grid = grid; }
  BrushGrid brushGrid() const override { return state_.grid; }

 protected:
  struct State {
    Matrix mapping;
    PenRule rule = PenRule::Copy;
    BrushGrid grid;
    std::shared_ptr<const ClipStep> steps;  // none: the whole device
    Region clip;                            // the pixels whose centres they leave
  };
  Rect device() const {
    const Size size = facts().size;
    return {0, 0, size.width, size.height};
  }
  BrushGrid gridInForce() const;  // with the size of its dots
  // Bounds in device pixels of what can be drawn.
  Rect clipBounds() const;
  void resetState();  // as a page begins

  State state_;
  std::vector<State> levels_;

 private:
  void narrow(Path outline, FillRule rule, ClipMode mode, const Region& region, bool wholePixels);
};

}  // namespace fv
