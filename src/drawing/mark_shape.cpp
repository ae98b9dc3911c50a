#include "drawing/mark_shape.h"

#include <algorithm>

#include "drawing/page_marks.h"

namespace fv {

void MarkShape::add(const Rect& rect, Color color) {
  if (!rect.empty()) parts_.push_back({rect, color});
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

// What is seen of each part, in rectangles that share no pixel.
std::vector<MarkShape::Part> MarkShape::cutOut(const std::vector<Part>& parts) {
  std::vector<Part> seen;
  for (const Part& part : parts) {
    const std::size_t count = seen.size();
    for (std::size_t i = 0; i < count; ++i) {
      const auto [old, color] = seen[i];
      const Rect cut = old.intersected(part.rect);
      if (cut.empty()) continue;
      // What is left of the old one: above, below, left and right of the cut.
      seen[i].rect = {old.left, old.top, old.right, cut.top};
      seen.push_back({{old.left, cut.bottom, old.right, old.bottom}, color});
      seen.push_back({{old.left, cut.top, cut.left, cut.bottom}, color});
      seen.push_back({{cut.right, cut.top, old.right, cut.bottom}, color});
    }
    seen.push_back(part);
    if (seen.size() > count + 1) std::erase_if(seen, [](const Part& each) { return each.rect.empty(); });
  }
  return seen;
}

void MarkShape::drawAsPicture(Surface& surface) const {
  const Rect area = surface.clipBox();
  if (area.empty()) return;
  Image picture(area.width(), area.height(), 32);
  for (const auto& [rect, color] : parts_) {
    const Rect seen = rect.intersected(area);
    for (int y = seen.top; y < seen.bottom; ++y)
      std::fill_n(picture.pixels(y - area.top) + seen.left - area.left, std::max(seen.width(), 0), pixelOf(color));
  }
  BlitStyle style;
  style.smooth = false;
  surface.image(RectF(area), picture, {0, 0, area.width(), area.height()}, style);
}

void MarkShape::draw(Surface& surface) const {
  constexpr std::size_t FewParts = 600;  // cutting compares each with each, a picture is as large as the view
  if (parts_.size() > FewParts) return drawAsPicture(surface);
  for (const Part& part : cutOut(parts_)) surface.fillRect(part.rect, Brush::solid(part.color));
}

void MarkShape::clipOut(Surface& surface) const {
  for (const Part& part : parts_) surface.clipRect(RectF(part.rect), ClipMode::Exclude);
}

}  // namespace fv
