#include "textedit/guides/snapping.h"

#include "docfile/preferences.h"
#include "textedit/drags/drag_modes.h"
#include "textedit/drags/object_drag.h"
#include "textedit/guides/grid.h"
#include "textedit/objects/object_editing.h"
#include "textedit/test_guides.h"

namespace fv {

class SnappingTest : public GuideTest {};

TEST_F(SnappingTest, PointsGoToTheNearestGuideWithinTwoTicksOfTheRulers) {
  record().horizontalGuides[3] = 1000;
  record().horizontalGuides[4] = -7150;
  record().verticalGuides[0] = 2000;
  const struct {
    Point from, to;
  } cases[] = {
      {{2240, 500}, {2000, 500}},      // a ruler guide at the end of its reach
      {{2241, 500}, {2241, 500}},      // beyond it
      {{-4400, 3000}, {-4500, 3000}},  // margin
      {{-180, 3000}, {-200, 3000}},    // first line of the gutter
      {{0, 3000}, {-200, 3000}},       // as near to the second: the first wins
      {{190, 3000}, {200, 3000}},      // second line
      {{190, -7500}, {190, -7500}},    // above the columns
      {{-5900, 900}, {-5953, 1000}},   // edge of the page, ruler guide
      {{4410, -6900}, {4500, -7000}},  // a corner
      {{3000, -7060}, {3000, -7000}},  // the margin is nearer than the guide beside it
      {{30000, 1000}, {30000, 1000}},  // not in the view
  };
  for (const auto& [from, to] : cases) EXPECT_EQ(SnapPointToGuides(from).point, to) << from;

  viewWords().preferences &= ~Preferences::SnapToObjects;
  EXPECT_EQ(SnapPointToGuides({-4400, 3000}).point, (Point{-4400, 3000}));
}

TEST_F(SnappingTest, FramesAttractByTheirEdgesAndColumns) {
  const FramePageId id = frame({1000, 2000, 3200, 5000});  // columns 1100 to 2000 and 2200 to 3100
  EXPECT_EQ(SnapPointToGuides({1900, 2700}).point, (Point{2000, 2700}));
  EXPECT_EQ(SnapPointToGuides({1500, 2160}).point, (Point{1500, 2100}));
  EXPECT_EQ(SnapPointToGuides({1900, 2700}, id).point, (Point{1900, 2700}));
  viewWords().preferences &= ~Preferences::Frames;
  EXPECT_EQ(SnapPointToGuides({1900, 2700}).point, (Point{1900, 2700}));
}

TEST_F(SnappingTest, AMovedRectangleIsPulledByEachOfItsSides) {
  EXPECT_EQ(snapRectToGuides({3000, 0, 4450, 500}), (Rect{3050, 0, 4500, 500}));
  EXPECT_EQ(snapRectToGuides({3000, 0, 4450, 500}, FreeAxes::Down),
            (Rect{3000, 0, 4450, 500}));  // it only goes up and down
  SetZoom(200, {4500, 0});                // its corners are out of sight
  EXPECT_EQ(snapRectToGuides({3000, -7500, 4450, 7500}), (Rect{3050, -7500, 4500, 7500}));
}

TEST_F(SnappingTest, ACornerInProportionGoesToTheNearerGuide) {
  record().verticalGuides[0] = 2000;
  for (const int level : {2150, 1850}) {
    record().horizontalGuides[0] = level;
    for (const int pointer : {1990, 2010}) {
      PageObject* object = pages.box({1000, 1000, 1500, 1500});
      EditTextObject(object);
      toolState().pressPoint = {1500, 1500};
      ASSERT_TRUE(startSize(3, {.constrained = true}));
      stepDrag({pointer, pointer});
      endDrag();
      EXPECT_EQ(GetCurrentObject().get()->bounds, (Rect{1000, 1000, 2000, 2000}));
      EndObjectEdit();
    }
  }
}

TEST_F(SnappingTest, TheGridAttractsWhereNoGuideDoes) {
  programOptions().gridDotInterval = 2;
  viewWords().interfaceWord |= InterfaceOptions::GridDots;
  viewWords().preferences &= ~Preferences::PageGuides;
  SetGridBlock(0, 0, 1440, 4, 1440, 4);
  const struct {
    Point from, to;
  } cases[] = {{{900, 100}, {720, 0}}, {{-1100, -1000}, {-1440, -720}}, {{1080, 361}, {720, 720}}};
  for (const auto& [from, to] : cases) EXPECT_EQ(SnapPointToGuides(from).point, to) << from;
  programOptions().gridDotInterval = 0;
  EXPECT_EQ(SnapPointToGuides({900, 100}).point, (Point{900, 100}));
}

// Thirds and sevenths of a unit are no whole numbers; their multiples must still meet the units.
TEST(GridTest, RoundingNeverAddsUp) {
  const GridAxis sevenths{100, 1440, 7};
  for (int n : {-7000, -7, 0, 7, 7000}) EXPECT_EQ(sevenths.at(n), 100 + n / 7 * 1440);
  const GridAxis thirds{0, 1440, 3};
  EXPECT_EQ(nearestGridPoint(thirds, 1, 900), 960);
  EXPECT_EQ(nearestGridPoint(thirds, 1, -700), -480);
  EXPECT_EQ(nearestGridPoint({0, 0, 1}, 1, 123), 123);
}

}  // namespace fv
