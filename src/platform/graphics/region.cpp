#include "platform/graphics/region.h"

#include <limits>

#include "platform/graphics/pixels/coverage.h"

namespace fv {

// Walks through the bands of a region from the top down.
class BandReader {
 public:
  explicit BandReader(std::span<const Rect> rects) : rects_(rects) { next(); }

  bool atEnd() const { return band_.empty(); }
  int top() const { return atEnd() ? std::numeric_limits<int>::max() : band_.front().top; }
  int bottom() const { return band_.front().bottom; }
  std::span<const Rect> band() const { return band_; }

  void next() {
    std::size_t count = 0;
    while (count < rects_.size() && rects_[count].top == rects_[0].top) ++count;
    band_ = rects_.first(count);
    rects_ = rects_.subspan(count);
  }

 private:
  std::span<const Rect> rects_, band_;
};

// Appends bands; one that continues the band above makes that one higher.
class BandWriter {
 public:
  explicit BandWriter(std::vector<Rect>& rects) : rects_(rects) {}

  void begin(int top, int bottom) { start_ = rects_.size(), top_ = top, bottom_ = bottom; }
  void add(int left, int right) {
    if (left >= right) return;
    if (rects_.size() > start_ && rects_.back().right == left) {
      rects_.back().right = right;
    } else {
      rects_.push_back({left, top_, right, bottom_});
    }
  }
  void end() {
    const std::size_t count = rects_.size() - start_;
    if (count == 0) return;
    const bool continues =
        start_ - before_ == count && rects_[before_].bottom == top_ &&
        std::equal(rects_.begin() + long(start_), rects_.end(), rects_.begin() + long(before_),
                   [](const Rect& a, const Rect& b) { return a.left == b.left && a.right == b.right; });
    if (continues) {
      for (std::size_t i = before_; i < start_; ++i) rects_[i].bottom = bottom_;
      rects_.resize(start_);
    } else {
      before_ = start_;
    }
  }

 private:
  std::vector<Rect>& rects_;
  std::size_t before_ = 0, start_ = 0;
  int top_ = 0, bottom_ = 0;
};

// Keeps the places where keep(in a, in b) holds; it must be false outside both.
template <class Keep>
static std::vector<Rect> combined(std::span<const Rect> first, std::span<const Rect> second, Keep keep) {
  std::vector<Rect> result;
  BandWriter writer(result);
  BandReader a(first), b(second);
  int y = std::min(a.top(), b.top());
  while (!a.atEnd() || !b.atEnd()) {
    const bool inA = a.top() <= y, inB = b.top() <= y;
    int bottom = std::numeric_limits<int>::max();
    for (BandReader* reader : {&a, &b}) {
      if (!reader->atEnd()) bottom = std::min(bottom, reader->top() <= y ? reader->bottom() : reader->top());
    }
    if (inA || inB) {
      const std::span<const Rect> none;
      const std::span<const Rect> rowA = inA ? a.band() : none, rowB = inB ? b.band() : none;
      writer.begin(y, bottom);
      std::size_t i = 0, j = 0;  // sides passed: twice the rectangle's place, one more inside it
      int x = 0;
      bool kept = false;
      while (i < 2 * rowA.size() || j < 2 * rowB.size()) {
        const auto side = [](std::span<const Rect> row, std::size_t k) {
          if (k >= 2 * row.size()) return std::numeric_limits<int>::max();
          return k % 2 ? row[k / 2].right : row[k / 2].left;
        };
        const int nextA = side(rowA, i), nextB = side(rowB, j), next = std::min(nextA, nextB);
        if (kept) writer.add(x, next);
        i += nextA == next;
        j += nextB == next;
        kept = keep(i % 2 == 1, j % 2 == 1);
        x = next;
      }
      writer.end();
    }
    y = bottom;
    for (BandReader* reader : {&a, &b}) {
      if (!reader->atEnd() && reader->bottom() <= y) reader->next();
    }
  }
  return result;
}

Region::Region(const Rect& rect) {
  if (!rect.empty()) rects_.push_back(rect);
}

template <class Outline>
static std::vector<Rect> bandsOf(const Outline& outline, const Rect& bounds, FillRule rule) {
  Coverage coverage(bounds);
  coverage.add(outline);
  std::vector<Rect> rects;
  BandWriter writer(rects);
  coverage.forEachRow(rule, false, [&](int y, std::span<const CoveredRun> runs) {
    writer.begin(y, y + 1);
    for (const CoveredRun& run : runs) writer.add(run.x, run.x + run.length);
    writer.end();
  });
  return rects;
}

Region Region::fromPolygon(std::span<const PointF> points, FillRule rule, const Rect& area) {
  Region region;
  region.rects_ = bandsOf(points, pixelsOf(boxOf(points), area), rule);
  return region;
}

Region Region::fromPath(const Path& path, FillRule rule, const Rect& area) {
  Region region;
  region.rects_ = bandsOf(path, pixelsOf(boxOf(path.points), area), rule);
  return region;
}

Rect Region::bounds() const {
  if (empty()) return {};
  Rect bounds{rects_[0].left, rects_[0].top, rects_[0].right, rects_.back().bottom};
  for (const Rect& rect : rects_) {
    bounds.left = std::min(bounds.left, rect.left);
    bounds.right = std::max(bounds.right, rect.right);
  }
  return bounds;
}

bool Region::contains(Point point) const { return intersects({point.x, point.y, point.x + 1, point.y + 1}); }

bool Region::intersects(const Rect& rect) const {
  auto at =
      std::lower_bound(rects_.begin(), rects_.end(), rect.top, [](const Rect& r, int y) { return r.bottom <= y; });
  for (; at != rects_.end() && at->top < rect.bottom; ++at) {
    if (at->intersects(rect)) return true;
  }
  return false;
}

Region Region::united(const Region& other) const {
  Region result;
  result.rects_ = combined(rects_, other.rects_, [](bool a, bool b) { return a || b; });
  return result;
}

Region Region::intersected(const Region& other) const {
  Region result;
  result.rects_ = combined(rects_, other.rects_, [](bool a, bool b) { return a && b; });
  return result;
}

Region Region::without(const Region& other) const {
  Region result;
  result.rects_ = combined(rects_, other.rects_, [](bool a, bool b) { return a && !b; });
  return result;
}

Region Region::exclusiveOr(const Region& other) const {
  Region result;
  result.rects_ = combined(rects_, other.rects_, [](bool a, bool b) { return a != b; });
  return result;
}

Region Region::moved(int dx, int dy) const {
  Region result = *this;
  for (Rect& r : result.rects_) r = {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
  return result;
}

}  // namespace fv
