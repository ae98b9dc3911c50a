#include "drawing/mark_shape.h"

#include "drawing/page_marks.h"

namespace fv {

void MarkShape::add(const Region& region, Color color) {
  Part* same = nullptr;
  for (Part& part : parts_) {
    if (part.color == color) {
      same = &part;
    } else {
      part.region = part.region.without(region);
    }
  }
  if (!same) same = &parts_.emplace_back(Part{color, {}});
  same->region = same->region.united(region);
}

Region frameRegion(const Rect& rect, int width) {
  return Region(rect).without(Rect{rect.left + width, rect.top + width, rect.right - width, rect.bottom - width});
}

void MarkShape::addFrame(const Rect& rect, int width, Color color) { add(frameRegion(rect, width), color); }

void MarkShape::addHandle(Point middle, int size, Color edge, Color inside) {
  const int left = middle.x - size / 2, top = middle.y - size / 2;
  addFrame({left - 1, top - 1, left + size + 1, top + size + 1}, 1, pageMarks.handleHalo);
  addFrame({left, top, left + size, top + size}, 1, edge);
  add(Rect{left + 1, top + 1, left + size - 1, top + size - 1}, inside);
}

void MarkShape::draw(Surface& surface) const {
  for (const Part& part : parts_) {
    for (const Rect& rect : part.region.rects()) surface.fillRect(rect, Brush::solid(part.color));
  }
}

Region MarkShape::covered() const {
  Region all;
  for (const Part& part : parts_) all = all.united(part.region);
  return all;
}

}  // namespace fv
