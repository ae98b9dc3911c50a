#include "shared/color_arithmetic.h"

#include <gtest/gtest.h>

namespace fv {

TEST(ColorArithmetic, Inks) {
  const std::uint32_t blue = Color{64, 128, 192}.value();
  EXPECT_EQ(RgbToCmyk(blue, {10000, 10000}), (Inks{128, 64, 0, 63}));
  EXPECT_EQ(RgbToCmyk(blue, {5000, 10000}), (Inks{160, 96, 32, 63}));
  EXPECT_EQ(RgbToCmyk(0, {}), (Inks{0, 0, 0, 255}));
  EXPECT_EQ(RgbToCmyk(0, {.mixBlack = true}), (Inks{255, 255, 255, 0}));
  // 191 x 127 x 20 % / 255 = 19 less magenta, then 63 x 108 x 50 % / 255 = 13 less yellow.
  EXPECT_EQ(RgbToCmyk(blue, {.magentaCorrection = 2000, .yellowCorrection = 5000}), (Inks{191, 108, 50, 0}));
}

TEST(ColorArithmetic, Tints) {
  EXPECT_EQ(TintColor(Color{0, 100, 255}, 50), (Color{128, 178, 255}));
  EXPECT_EQ(TintColor(0x123456u, 100), 0x123456u);
  EXPECT_EQ(TintColor(0x123456u, 0), 0xFFFFFFu);
}

}  // namespace fv
