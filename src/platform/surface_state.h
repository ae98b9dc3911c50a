// Levels, clip, mapping and pen rule: what all kinds of surface keep in the same way.
#pragma once

#include <vector>

#include "platform/surface.h"

namespace fv {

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

 protected:
  struct State {
    Matrix mapping;
    PenRule rule = PenRule::Copy;
    bool clipped = false;  // else the whole device
    Region clip;
  };
  Region clip() const;  // in device pixels, inside the device
  void resetState();    // as a page begins

  State state_;
  std::vector<State> levels_;
};

}  // namespace fv
