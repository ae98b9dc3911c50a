#include "platform/graphics/scaled_surface.h"

#include <gtest/gtest.h>

#include "platform/graphics/image_surface.h"

namespace fv {

static void draw(Surface& surface) {
  surface.fillRect(surface.clipBox(), Brush::solid(White));
  surface.setMapping(Matrix::translation(3, 1));
  surface.rectangle(Rect{2, 2, 12, 10}, {.color = Black, .width = 1}, Brush::solid(Color{200, 0, 0}));
  surface.rectangle(Rect{14, 2, 24, 12}, {.color = Black, .width = 2}, Brush::none());
  surface.line({2, 14}, {20, 14}, {.color = Black, .width = 1});
  surface.line({2, 18}, {20, 18}, {.color = Black, .width = 3});
  surface.setMapping({});
  surface.clipRegion(Region(Rect{0, 20, 10, 30}).united(Rect{20, 20, 25, 30}));
  surface.fillRect(Rect{5, 22, 30, 28}, Brush::solid(Color{0, 0, 200}));
}

TEST(ScaledSurfaceTest, StraightShapesAreTheSameInLargerPixels) {
  Image plain(32, 32, 32);
  draw(*makeImageSurface(plain));
  for (const int scale : {2, 3}) {
    Image fine(32 * scale, 32 * scale, 32);
    ScaledSurface surface;
    surface.reset(makeImageSurface(fine, {.dotsPerInch = 96. * scale}), scale);
    EXPECT_EQ(surface.facts().size, plain.size());
    EXPECT_EQ(surface.facts().dotsPerInchX, 96);
    draw(surface);
    for (int y = 0; y < fine.height(); ++y)
      for (int x = 0; x < fine.width(); ++x)
        ASSERT_EQ(fine.color(x, y), plain.color(x / scale, y / scale)) << scale << ": " << x << ", " << y;
  }
}

}  // namespace fv
