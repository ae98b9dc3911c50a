#include "model/objects/geometry.h"

#include "model/test_publication.h"

namespace fv {

TEST(GeometryTest, RelatesAndWidensRectangles) {
  const Rect rect{0, 0, 10, 10};
  EXPECT_EQ(GetRectRelation(rect, {10, 0, 20, 10}), RectRelation::Overlapping);
  EXPECT_EQ(GetRectRelation(rect, {11, 0, 20, 10}), RectRelation::Disjoint);
  EXPECT_EQ(GetRectRelation(rect, rect), RectRelation::Inside);
  EXPECT_EQ(GetRectRelation(rect, {2, 2, 4, 4}), RectRelation::Around);
  EXPECT_EQ(InflateRectClamped(rect, -8, 0), (Rect{2, 0, 8, 10}));
  EXPECT_EQ(InflateRectClamped({0, 0, 2147483590, 10}, 20, 0).right, CoordMax);
}

TEST(GeometryTest, TurnsPoints) {
  const std::pair<int, Point> cases[] = {{9000, {0, -100}}, {3000, {87, -50}}, {36000, {100, 0}}, {-9000, {0, 100}}};
  for (const auto& [angle, expected] : cases) {
    Point point{100, 0};
    RotatePoints(std::span(&point, 1), {}, angle);
    EXPECT_EQ(point, expected) << angle;
  }
}

TEST(GeometryTest, BringsRectanglesBackToThePasteboard) {
  EXPECT_TRUE(FitRectToPasteboard({19900, 0, 20000, 100}).fits);
  EXPECT_EQ(FitRectToPasteboard({19900, 0, 20100, 100}).shift, (Point{-100, 0}));
  EXPECT_EQ(FitRectToPasteboard({-10000, 0, 40000, 100}).shift, (Point{-10000, 0}));  // too wide: its left side counts
}

TEST(GeometryTest, FindsAnchorsAndScales) {
  std::vector<int> errors;
  const ErrorCatcher catcher([&](int code) { errors.push_back(code); });
  EXPECT_EQ(GetRectAnchorPoint({0, 0, 5, 5}, 8), (Point{2, 0}));
  EXPECT_EQ(GetRectAnchorPoint({0, 0, 5, 5}, 4), (Point{0, 2}));
  EXPECT_EQ(GetRectAnchorPoint({0, 0, 5, 5}, 1), (Point{0, 5}));
  EXPECT_EQ(GetRectAnchorPoint({0, 0, 5, 5}, 5), std::nullopt);
  EXPECT_EQ(errors, std::vector{4411});
  EXPECT_EQ(ScaleBetween(-2147483600, -2147483600, 2147483599, 0, 100), 0);
  EXPECT_EQ(ScaleBetween(5, 0, 10, 0, 25), 13);
  EXPECT_EQ(PerpendicularOffset({0, 0}, {100, 0}, 10), (Point{0, 10}));
}

}  // namespace fv
