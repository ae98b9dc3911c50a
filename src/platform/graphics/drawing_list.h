// Keeps drawing calls and repeats them later: what is seldom wanted costs no pixels until somebody asks for it.
#pragma once

#include <functional>
#include <vector>

#include "platform/graphics/pixels/surface_state.h"

namespace fv {

class DrawingList final : public StatefulSurface {
 public:
  // Of the surface that the calls are for.
  explicit DrawingList(DeviceFacts facts) : facts_(facts) {}

  void drawOn(Surface& surface) const;
  // For what is costly: drawn only then, with what the call has kept. It leaves the surface as it was.
  void keep(std::function<void(Surface&)> call) { calls_.push_back(std::move(call)); }

  DeviceFacts facts() const override { return facts_; }
  int save() override;
  void restore(int level) override;
  void clipRect(const RectF& rect, ClipMode mode) override;
  void clipPath(const Path& path, FillRule rule, ClipMode mode) override;
  void clipRegion(const Region& region) override;
  void resetClip(int level) override;
  void setMapping(const Matrix& matrix) override;
  void setRule(PenRule rule) override;
  void setBrushGrid(const BrushGrid& grid) override;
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
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override;
  bool postScript(std::string_view) override { return false; }

 private:
  DeviceFacts facts_;
  std::vector<std::function<void(Surface&)>> calls_;
};

}  // namespace fv
