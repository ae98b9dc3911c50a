#include "drawing/mark_shape.h"

#include "drawing/page_marks.h"

namespace fv {

void MarkShape::add(const Rect& rect, Color color) {
  if (rect.empty()) return;
  const std::size_t count = parts_.size();
  for (std::size_t i = 0; i < count; ++i) {
    const auto [old, oldColor] = parts_[i];
    const Rect cut = old.intersected(rect);
    if (cut.empty()) continue;
    // What is left of the old one: above, below, left and right of the cut.
    parts_[i].rect = {old.left, old.top, old.right, cut.top};
    parts_.push_back({{old.left, cut.bottom, old.right, old.bottom}, oldColor});
    parts_.push_back({{old.left, cut.top, cut.left, cut.bottom}, oldColor});
    parts_.push_back({{cut.right, cut.top, old.right, cut.bottom}, oldColor});
  }
  parts_.push_back({rect, color});
  std::erase_if(parts_, [](const Part& part) { return part.rect.empty(); });
}

void MarkShape::addFrame(const Rect& rect, int width, Color color) {
  const int top = std::min(rect.top + width, rect.bottom), bottom = std::max(rect.bottom - width, top);
  add({rect.left, rect.top, rect.right, top}, color);
  add({rect.left, bottom, rect.right, rect.bottom}, color);
  add({rect.left, top, std::min(rect.left + width, rect.right), bottom}, color);
  add({std::max(rect.right - width, rect.left), top, rect.right, bottom}, color);
}

void MarkShape::addHandle(Point middle, int size, Color edge, Color inside) {
  const int left = middle.x - size / 2, top = middle.y - size / 2;
  add({left - 1, top - 1, left + size + 1, top + size + 1}, pageMarks.handleHalo);
  add({left, top, left + size, top + size}, edge);
  add({left + 1, top + 1, left + size - 1, top + size - 1}, inside);
}

void MarkShape::draw(Surface& surface) const {
  for (const Part& part : parts_) surface.fillRect(part.rect, Brush::solid(part.color));
}

}  // namespace fv
