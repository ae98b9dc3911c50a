// Drawing for a fine screen: the calls count in pixels of 96 to an inch, the picture below has more of them.
#pragma once

#include <memory>

#include "platform/graphics/surface.h"

namespace fv {

class ScaledSurface final : public Surface {
 public:
  // A picture of its own kind takes the place of the one before; clips and saved levels end with it.
  void reset(std::unique_ptr<Surface> pixels, double scale);

  DeviceFacts facts() const override;
  int save() override { return pixels_->save(); }
  void restore(int level) override { pixels_->restore(level); }
  void clipRect(const RectF& rect, ClipMode mode) override { pixels_->clipRect(rect, mode); }
  void clipPath(const Path& path, FillRule rule, ClipMode mode) override { pixels_->clipPath(path, rule, mode); }
  void clipRegion(const Region& region) override;
  void resetClip(int level) override { pixels_->resetClip(level); }
  Rect clipBox() const override { return pixels_->clipBox(); }
  bool isVisible(const Rect& rect) const override { return pixels_->isVisible(rect); }
  void setMapping(const Matrix& matrix) override;
  Matrix mapping() const override;
  void setRule(PenRule rule) override { pixels_->setRule(rule); }
  PenRule rule() const override { return pixels_->rule(); }
  void setBrushGrid(const BrushGrid& grid) override;
  BrushGrid brushGrid() const override;
  void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) override;
  // Where the scale has a fraction, what lies on whole pixels lies on whole ones of the picture too.
  void rectangle(const RectF& rect, const Pen& pen, const Brush& brush) override;
  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override {
    pixels_->image(target, picture, source, style);
  }
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override {
    pixels_->maskedImage(target, picture, mask, source);
  }
  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override {
    pixels_->patternBlit(target, pattern, rule);
  }
  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override {
    pixels_->text(baseline, characters, advances, font, color);
  }
  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override;
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override;
  bool postScript(std::string_view code) override { return pixels_->postScript(code); }

 private:
  std::unique_ptr<Surface> pixels_;
  double scale_ = 1;
};

// All pixels that the rectangle touches.
Rect scaled(const Rect& rect, double scale);

}  // namespace fv
