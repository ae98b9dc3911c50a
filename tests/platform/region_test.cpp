#include "platform/graphics/region.h"

#include <gtest/gtest.h>

#include <random>

using namespace fv;

// Every operation against the same one on single pixels.
TEST(Region, OperationsAgreeWithPixels) {
  std::mt19937 random(7);
  const auto number = [&](int end) { return int(random() % unsigned(end)); };
  constexpr int Side = 24;
  const auto some = [&] {
    Region region;
    for (int i = number(6); i >= 0; --i) {
      const int x = number(Side), y = number(Side);
      region = region.exclusiveOr(Rect{x, y, x + number(12), y + number(12)});
    }
    return region;
  };
  for (int round = 0; round < 300; ++round) {
    const Region a = some(), b = some();
    const Region joined = a.united(b), common = a.intersected(b), rest = a.without(b), either = a.exclusiveOr(b);
    for (int y = 0; y < Side + 12; ++y) {
      for (int x = 0; x < Side + 12; ++x) {
        const bool inA = a.contains({x, y}), inB = b.contains({x, y});
        ASSERT_EQ(joined.contains({x, y}), inA || inB);
        ASSERT_EQ(common.contains({x, y}), inA && inB);
        ASSERT_EQ(rest.contains({x, y}), inA && !inB);
        ASSERT_EQ(either.contains({x, y}), inA != inB);
      }
    }
    // One area has one form, whatever way it was made.
    ASSERT_EQ(rest.united(common), a);
    ASSERT_EQ(either.exclusiveOr(b), a);
  }
}

TEST(Region, NeighboursShareEveryPixelOnce) {
  const PointF centre{20.3, 17.8};
  const PointF ring[] = {{0, 0}, {41, 3}, {40.5, 36}, {18, 41}, {-1, 30}};
  Region all;
  for (int i = 0; i < 5; ++i) {
    const PointF part[] = {centre, ring[i], ring[(i + 1) % 5]};
    const Region piece = Region::fromPolygon(part);
    EXPECT_TRUE(all.intersected(piece).empty());
    all = all.united(piece);
  }
  EXPECT_EQ(all, Region::fromPolygon(ring));
}

TEST(Region, TwoOutlinesCutEachOtherOutByTheAlternateRule) {
  Path path;
  path.addRect({0, 0, 10, 10});
  path.addRect({5, 5, 15, 15});
  EXPECT_EQ(Region::fromPath(path, FillRule::Alternate), Region(Rect{0, 0, 10, 10}).exclusiveOr(Rect{5, 5, 15, 15}));
  EXPECT_EQ(Region::fromPath(path, FillRule::Winding), Region(Rect{0, 0, 10, 10}).united(Rect{5, 5, 15, 15}));
}
