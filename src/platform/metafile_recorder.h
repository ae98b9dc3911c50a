// A surface that keeps what is drawn as a metafile of either kind.
#pragma once

#include <memory>

#include "platform/metafile_records.h"
#include "platform/surface_state.h"

namespace fv {

class MetafileRecorder : public StatefulSurface {
 public:
  // The picture is size device pixels large, at so many pixels an inch. Windows metafiles hold coordinates of 16 bits
  // and no alpha: what does not fit is drawn as near as they allow.
  MetafileRecorder(MetafileKind kind, Size size, double dotsPerInch);
  ~MetafileRecorder() override;

  // What was drawn so far; recording ends here.
  Metafile finish();

  DeviceFacts facts() const override;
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
  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override;
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override;
  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override;
  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override;
  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override;
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override;
  bool postScript(std::string_view code) override;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace fv
