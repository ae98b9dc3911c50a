// Lines, boxes and ovals of every line kind on a screen of 1600 x 1200.
#include <benchmark/benchmark.h>

#include "drawing/object_drawers.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "platform/graphics/image_surface.h"

using namespace fv;

namespace {

struct Objects {
  Session session;
  std::vector<OwnedObject> objects;

  explicit Objects(int count) {
    constexpr ObjectKindCode Kinds[] = {ObjectKindCode::Line, ObjectKindCode::Box, ObjectKindCode::RoundedBox,
                                        ObjectKindCode::Oval};
    for (int i = 0; i < count; ++i) {
      PageObject& object = *objects.emplace_back(CreateObject(Kinds[i % 4]));
      const int x = i * 977 % 20000, y = i * 1543 % 14000;
      const Rect rect{x, y, x + 2500, y + 1800};
      if (LineData* line = object.as<LineData>()) {
        line->geometry = {{rect.left, rect.top}, {rect.right, rect.bottom}};
        line->style.lineKind = std::int16_t(i % 11);
        line->style.width = 60;
        continue;
      }
      ShapeStyle& style = object.as<ShapeData>()->style;
      style.lineKind = std::int16_t(i % 11);
      style.lineWidth = 60;
      style.fillPattern = PatternCode::Solid;
      style.fillColor = 0xE0C0A0;
      setObjectRects(object, {rect, rect});
      if (i % 5 == 0) SetObjectRotation(ChangeMode::Set, &object, i * 700);
    }
  }
};

}  // namespace

static void paintObjects(benchmark::State& state) {
  const Objects page(int(state.range(0)));
  Image screen(1600, 1200, 32);
  const std::unique_ptr<Surface> surface = makeImageSurface(screen);
  const DrawContext context{*surface, {}, DrawTarget::Screen, {}, nullptr};
  for (auto _ : state) {
    for (const OwnedObject& object : page.objects) drawObject(context, *object);
  }
  state.counters["an object"] = benchmark::Counter(
      double(page.objects.size()), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(paintObjects)->RangeMultiplier(10)->Range(20, 2000)->Unit(benchmark::kMillisecond);
