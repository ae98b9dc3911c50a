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

// Selection edges at 125 and 150 percent, over a page that shines through them.
TEST(ScaledSurfaceTest, MarksHaveOneColorAtEveryScale) {
  const Color blue = Color{0, 0, 120}.withAlpha(120);
  for (const double scale : {1.25, 1.5, 1.75}) {
    Image marks(60, 60, 32);
    ScaledSurface surface;
    surface.reset(makeImageSurface(marks, {.dotsPerInch = 96 * scale}), scale);
    surface.setRule(PenRule::Mark);
    surface.rectangle(Rect{3, 3, 22, 17}, {.color = blue, .width = 1}, Brush::none());
    int drawn = 0;
    for (int i = 0; i < 60 * 60; ++i) {
      const std::uint32_t pixel = std::as_const(marks).pixels(i / 60)[i % 60];
      drawn += pixel != 0;
      ASSERT_TRUE(pixel == 0 || pixel == pixelOf(blue)) << scale << ": " << i % 60 << ", " << i / 60;
    }
    EXPECT_GT(drawn, 60);
  }
}

TEST(ScaledSurfaceTest, EdgesAndThinLinesAreSharpWhereTheScaleHasAFraction) {
  for (const double scale : {1.25, 1.5, 1.75}) {
    Image fine(int(40 * scale), int(40 * scale), 32);
    ScaledSurface surface;
    surface.reset(makeImageSurface(fine, {.dotsPerInch = 96 * scale}), scale);
    surface.fillRect(RectF{0, 0, 40, 40}, Brush::solid(White));
    for (int i = 0; i < 8; ++i) surface.line({4. * i + i % 3, 2}, {4. * i + i % 3, 9}, {});
    surface.fillRect(RectF{3, 12, 21, 19}, Brush::solid(Black));
    surface.rectangle(RectF{5, 22, 33, 37}, {.color = Black}, Brush::solid(White));
    for (int y = 0; y < fine.height(); ++y)
      for (int x = 0; x < fine.width(); ++x)
        ASSERT_TRUE(fine.color(x, y) == White || fine.color(x, y) == Black) << scale << ": " << x << ", " << y;
    int black = 0;
    for (int x = 0; x < fine.width(); ++x) black += fine.color(x, int(5 * scale)) == Black;
    EXPECT_EQ(black, 8) << "each line is one pixel thick at " << scale;
  }
}

}  // namespace fv
