#include "drawing/shapes/wide_lines.h"

#include <cmath>

namespace fv {

static constexpr std::array<LineKind, LineKindCount> LineKinds{{
    {},
    {LineForm::Dashed, {667, 100}},
    {LineForm::Dashed, {500, 100}},
    {LineForm::Dashed, {333, 100}},
    {LineForm::Dashed, {167, 100}},
    {LineForm::Dashed, {100, 100}},
    {LineForm::Double, {1, 1, 1}},
    {LineForm::Double, {1, 3, 1}},
    {LineForm::Double, {1, 2, 4}},
    {LineForm::Double, {4, 2, 1}},
    {LineForm::Double, {3, 1, 3}},
}};

const LineKind& lineKindOf(int number) { return LineKinds[number >= 0 && number < LineKindCount ? number : 0]; }

DashRun FitDashPattern(int dash, int gap, int length) {
  const std::int64_t period = std::int64_t(dash) + gap;
  if (length / 2 <= dash || period <= 0) return {length, 0, 0, 1};
  std::int64_t count = length / period;
  std::int64_t used = count * period;
  if (length - used >= dash) {
    ++count;
    used += dash;
  } else {
    used -= gap;
  }
  std::int64_t left = length - used;
  if (period / 2 <= left) {
    ++count;
    left -= period;
  }
  const double stretch = double(left) / double((count - 1) * gap + count * dash);
  const int moreDash = int(dash * stretch), moreGap = int(gap * stretch);
  left -= moreGap * (count - 1) + moreDash * count;
  return {int(dash + moreDash + left / 2), dash + moreDash, gap + moreGap, int(count)};
}

DoubleLine SplitDoubleLine(const LineKind& kind, int thickness) {
  const auto [outer, gap, inner] = kind.values;
  const float unit = float(thickness - 3) / float(outer + gap + inner);
  struct Part {
    int pixels;
    float rest;
  };
  const auto part = [unit](int share) {
    const float size = float(share) * unit;
    return Part{1 + int(size), size - std::trunc(size)};
  };
  Part a = part(outer), b = part(gap), c = part(inner);
  const int left = thickness - a.pixels - b.pixels - c.pixels;
  if (left == 1) {
    if (a.rest <= c.rest) {
      if (b.rest <= c.rest) ++c.pixels;
    } else if (a.rest >= b.rest) {
      ++a.pixels;
    }
  } else if (left >= 2) {
    if (b.rest <= c.rest) ++c.pixels;
    if (b.rest > c.rest || a.rest >= b.rest) ++a.pixels;
  }
  return {a.pixels, c.pixels};
}

DashLengths dashesOf(const LineKind& kind, double scale) {
  return kind.form == LineForm::Dashed ? DashLengths{kind.values[0], kind.values[1], scale} : DashLengths{};
}

void addStrip(Path& path, PointF from, PointF to, double near, double far, DashLengths dashes) {
  const double dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
  if (length == 0) return;
  const PointF along{dx / length, dy / length};
  const auto place = [&](double way, double right) {
    return PointF(from.x + along.x * way - along.y * right, from.y + along.y * way + along.x * right);
  };
  const auto add = [&](double start, double end) {
    path.addPolygon({place(start, near), place(end, near), place(end, far), place(start, far)});
  };
  DashRun run{0, 0, 0, 1};
  const double units = length / dashes.scale;
  if (dashes.dash > 0 && units / (dashes.dash + dashes.gap) < MostDashes) {
    run = FitDashPattern(dashes.dash, dashes.gap, int(std::lround(units)));
  }
  // Those that are long enough end on whole pixels.
  const bool fine = std::min(run.dash, run.gap) * dashes.scale < 2;
  const auto pixels = [&](int place) { return fine ? place * dashes.scale : std::round(place * dashes.scale); };
  double start = 0;
  for (int i = 1, place = 0; i < run.count; ++i, place += run.gap) {
    place += i == 1 ? run.first : run.dash;
    add(start, pixels(place));
    start = pixels(place + run.gap);
  }
  add(start, length);  // whatever was rounded, the last one reaches the end
}

}  // namespace fv
