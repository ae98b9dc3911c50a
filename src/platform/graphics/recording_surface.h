// Writes its calls down, one line a call, so that a test can read what a drawer did.
#pragma once

#include <string>
#include <vector>

#include "platform/graphics/pixels/surface_state.h"

namespace fv {

// Lines look so: "polygon 10,10 20,10 20,20 brush #ff0000"; numbers have at most three decimals.
class RecordingSurface final : public StatefulSurface {
 public:
  explicit RecordingSurface(DeviceFacts facts = {{1000, 1000}, {0, 0, 1000, 1000}});

  const std::vector<std::string>& calls() const { return calls_; }
  std::string takeCalls();  // all lines, each with its line end, and forgets them

  DeviceFacts facts() const override { return facts_; }
  int save() override;
  void restore(int level) override;
  void clipRect(const RectF& rect, ClipMode mode) override;
  void clipPath(const Path& path, FillRule rule, ClipMode mode) override;
  void clipRegion(const Region& region) override;
  void resetClip(int level) override;
  void setMapping(const Matrix& matrix) override;
  void setRule(PenRule rule) override;
  void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) override;
  void polygon(std::span<const PointF> points, const Pen& pen, const Brush& brush, FillRule rule) override;
  void polyline(std::span<const PointF> points, const Pen& pen) override;
  void rectangle(const RectF& rect, const Pen& pen, const Brush& brush) override;
  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override;
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override;
  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override;
  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override;
  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override;
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override;  // 6 by 12 a character
  bool postScript(std::string_view code) override;

 private:
  void write(std::string line);

  DeviceFacts facts_;
  std::vector<std::string> calls_;
};

}  // namespace fv
