#include <QPainter>
#include <algorithm>
#include <cstring>

#include "platform/image_surface.h"
#include "platform/qt_canvas.h"
#include "platform/qt_values.h"

namespace fv {

namespace {

Image imageOf(Size size) { return Image(std::max(1, size.width), std::max(1, size.height), 32); }

// From one picture into another, or within one. What comes from outside stays as it is.
void movePixels(const Image& from, Image& to, int dx, int dy) {
  const Rect target = Rect{dx, dy, dx + from.width(), dy + from.height()}.intersected({0, 0, to.width(), to.height()});
  if (target.empty()) return;
  for (int i = 0; i < target.height(); ++i) {
    const int y = dy > 0 ? target.bottom - 1 - i : target.top + i;
    std::memmove(to.pixels(y) + target.left, from.pixels(y - dy) + target.left - dx, std::size_t(target.width()) * 4);
  }
}

// Where marks cross, their colours and strengths are mixed by bits, so a pixel may be brighter than its alpha allows.
std::uint32_t visibleMark(std::uint32_t pixel) {
  const std::uint32_t alpha = std::max({pixel >> 24, pixel >> 16 & 255, pixel >> 8 & 255, pixel & 255});
  return (pixel & 0xFFFFFF) | alpha << 24;
}

bool contains(const Rect& outer, const Rect& inner) { return inner.intersected(outer) == inner; }

Rect united(const Rect& a, const Rect& b) {
  if (a.empty()) return b;
  if (b.empty()) return a;
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

}  // namespace

Surface& CanvasPictures::surface() {
  if (!pageSurface) {
    page = imageOf(size);
    page.fill(theme()[Role::Surface]);
    pageSurface = makeImageSurface(page, {.touched = [this](const Rect& rect) { touched(rect); }});
  }
  return *pageSurface;
}

Surface& CanvasPictures::marks() {
  if (!marksSurface) {
    marksPage = imageOf(size);
    marksSurface = makeImageSurface(marksPage, {.touched = [this](const Rect& rect) {
                                      marked = united(marked, rect);
                                      touched(rect);
                                    }});
    marksSurface->setRule(PenRule::Mark);
  }
  return *marksSurface;
}

void CanvasPictures::setSize(Size newSize, bool keep) {
  const Size before = std::exchange(size, newSize);
  const int dx = (newSize.width - before.width) / 2;
  const int dy = (newSize.height - before.height) / 2;
  for (Image* image : {&page, &marksPage}) {
    if (image->isNull()) continue;
    Image next = imageOf(size);
    if (image == &page) next.fill(theme()[Role::Surface]);
    if (keep) movePixels(*image, next, dx, dy);
    *image = std::move(next);
  }
  marked = keep ? Rect{marked.left + dx, marked.top + dy, marked.right + dx, marked.bottom + dy} : Rect{};
  touched({0, 0, size.width, size.height});
}

void CanvasPictures::scroll(int dx, int dy) {
  if (!page.isNull()) movePixels(page, page, dx, dy);
  if (!marksPage.isNull()) movePixels(marksPage, marksPage, dx, dy);
  if (!marked.empty()) marked = {0, 0, size.width, size.height};
  touched({0, 0, size.width, size.height});
}

void CanvasPictures::clearMarks(const Region& region) {
  if (marked.empty()) return;
  const Region cleared = region.intersected(marked);
  for (const Rect& rect : cleared.rects()) {
    const Rect inside = rect.intersected({0, 0, marksPage.width(), marksPage.height()});
    for (int y = inside.top; y < inside.bottom; ++y) std::fill_n(marksPage.pixels(y) + inside.left, inside.width(), 0);
    touched(inside);
  }
  if (contains(region.bounds(), marked) && region.rects().size() == 1) marked = {};
}

void CanvasPictures::touched(const Rect& rect) {
  const Rect inside = rect.intersected({0, 0, size.width, size.height});
  if (inside.empty() || contains(unshown, inside)) return;
  unshown = united(unshown, inside);
  widget.update(toQt(unshown));
}

void CanvasPictures::show() {
  if (!unshown.empty()) widget.repaint(toQt(unshown));
}

void CanvasPictures::compose(QPainter& painter, const QRect& part) {
  const QRect inside = part & QRect(0, 0, size.width, size.height);
  if (page.isNull())
    painter.fillRect(part, qtColor(Role::Surface));
  else
    painter.drawImage(inside.topLeft(), viewOf(std::as_const(page)), inside);
  const Rect marksIn = marked.intersected(fromQt(inside)).intersected({0, 0, marksPage.width(), marksPage.height()});
  if (marksIn.empty()) return;
  QImage layer(marksIn.width(), marksIn.height(), QImage::Format_ARGB32_Premultiplied);
  for (int y = 0; y < marksIn.height(); ++y) {
    const std::uint32_t* from = marksPage.pixels(marksIn.top + y) + marksIn.left;
    std::transform(from, from + marksIn.width(), reinterpret_cast<std::uint32_t*>(layer.scanLine(y)), visibleMark);
  }
  painter.drawImage(marksIn.left, marksIn.top, layer);
}

}  // namespace fv
