#include "platform/graphics/pixels/surface_state.h"

#include <cmath>

namespace fv {

int StatefulSurface::save() {
  levels_.push_back(state_);
  return int(levels_.size());
}

void StatefulSurface::restore(int level) {
  if (level < 1 || level > int(levels_.size())) return;
  state_ = std::move(levels_[std::size_t(level) - 1]);
  levels_.resize(std::size_t(level) - 1);
}

void StatefulSurface::resetState() {
  state_ = {};
  levels_.clear();
}

BrushGrid StatefulSurface::gridInForce() const {
  BrushGrid grid = state_.grid;
  if (grid.dot <= 0) grid.dot = std::max(1., std::round(facts().dotsPerInchX / 96));
  return grid;
}

void StatefulSurface::narrow(Path outline, FillRule rule, ClipMode mode, const Region& region, bool wholePixels) {
  const Region before = state_.steps ? state_.clip : Region(device());
  state_.clip = mode == ClipMode::Exclude ? before.without(region) : before.intersected(region);
  ClipStep step;
  step.before = state_.steps;
  step.outline = std::move(outline);
  step.rule = rule;
  step.mode = mode;
  step.wholePixels = wholePixels;
  step.rectangle = wholePixels && state_.clip.rects().size() <= 1 && (!step.before || step.before->rectangle);
  step.bounds = state_.clip.bounds();
  if (!step.bounds.empty() && !step.rectangle) {
    const Rect b = step.bounds;
    step.bounds = Rect{b.left - 1, b.top - 1, b.right + 1, b.bottom + 1}.intersected(step.before ? step.before->bounds
                                                                                                 : device());
  }
  step.depth = step.before ? step.before->depth + 1 : 1;
  state_.steps = std::make_shared<ClipStep>(std::move(step));
}

void StatefulSurface::clipRect(const RectF& rect, ClipMode mode) {
  Path outline;
  if (!mapping().keepsRectangles()) {
    outline.addRect(rect);
    return clipPath(outline, FillRule::Alternate, mode);
  }
  const PointF p = mapping().map({rect.left, rect.top}), q = mapping().map({rect.right, rect.bottom});
  const auto whole = [](double v) { return int(std::floor(std::clamp(v, -1e9, 1e9) + 0.5)); };
  const Rect pixels{whole(std::min(p.x, q.x)), whole(std::min(p.y, q.y)), whole(std::max(p.x, q.x)),
                    whole(std::max(p.y, q.y))};
  if (!pixels.empty()) outline.addRect(pixels);
  narrow(std::move(outline), FillRule::Alternate, mode, pixels, true);
}

void StatefulSurface::clipPath(const Path& path, FillRule rule, ClipMode mode) {
  Path outline = mapped(path, mapping());
  const Region region = Region::fromPath(outline, rule, device());
  narrow(std::move(outline), rule, mode, region, false);
}

void StatefulSurface::clipRegion(const Region& region) {
  Path outline;
  for (const Rect& rect : region.rects()) outline.addRect(rect);
  narrow(std::move(outline), FillRule::Winding, ClipMode::Intersect, region, true);
}

void StatefulSurface::resetClip(int level) {
  if (level < 0 || level > int(levels_.size())) return;
  const State& kept = level == 0 ? State{} : levels_[std::size_t(level) - 1];
  state_.steps = kept.steps;
  state_.clip = kept.clip;
}

Rect StatefulSurface::clipBounds() const {
  return state_.steps ? state_.steps->bounds.intersected(device()) : device();
}

static Rect boundsThrough(const Rect& rect, const Matrix& matrix) {
  if (rect.empty()) return rect;
  RectF box{1e300, 1e300, -1e300, -1e300};
  for (const PointF corner : {PointF(rect.left, rect.top), PointF(rect.right, rect.top),
                              PointF(rect.right, rect.bottom), PointF(rect.left, rect.bottom)}) {
    const PointF p = matrix.map(corner);
    box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
  }
  // A hair of rounding does not claim another pixel.
  const auto whole = [](double v) { return int(std::clamp(v, -1e9, 1e9)); };
  return {whole(std::floor(box.left + 1e-6)), whole(std::floor(box.top + 1e-6)), whole(std::ceil(box.right - 1e-6)),
          whole(std::ceil(box.bottom - 1e-6))};
}

Rect StatefulSurface::clipBox() const {
  return boundsThrough(state_.steps ? state_.clip.bounds().intersected(device()) : device(), mapping().inverted());
}

bool StatefulSurface::isVisible(const Rect& rect) const {
  const Rect pixels = boundsThrough(rect, mapping()).intersected(device());
  return !pixels.empty() && (!state_.steps || state_.clip.intersects(pixels));
}

}  // namespace fv
