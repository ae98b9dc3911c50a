// Drawing on devices that cannot be read back: each rule does what it does on white paper.
#pragma once

#include "platform/graphics/surface_state.h"

namespace fv {

class PaperSurface : public StatefulSurface {
 public:
  void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) final;
  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override;
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override;
  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override;

 protected:
  // The brush is solid, a pattern or none; hatches come as lines.
  virtual void draw(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) = 0;
  // The picture has 32 bits and fills the unit square before the matrix, which leads to device pixels. It is
  // transparent where the paper stays as it is.
  virtual void place(const Image& picture, const Matrix& matrix, bool smooth) = 0;

  // What the pen rule makes of a color on white; alpha 0 when nothing shows.
  Color onPaper(Color color) const;

  // A clip's step as an outline to be cut to; one that excludes becomes the device without the hole, by the alternate
  // rule.
  Path clipOutline(const ClipStep& step) const;
  static FillRule clipRule(const ClipStep& step) {
    return step.mode == ClipMode::Exclude ? FillRule::Alternate : step.rule;
  }

 private:
  void drawHatch(const Path& path, const Brush& brush, FillRule rule);
  void blit(const RectF& target, const Image& picture, const Image* mask, const Rect& source, const BlitStyle& style);
};

}  // namespace fv
