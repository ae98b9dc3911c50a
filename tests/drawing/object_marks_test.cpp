#include "drawing/outline_marks.h"
#include "drawing/page_marks.h"
#include "drawing/place_marker.h"
#include "drawing/selection_marks.h"
#include "drawing/test_view.h"
#include "model/outlines.h"

namespace fv {

TEST_F(PageViewTest, ADraggedObjectIsShownPaleAndLeavesNothing) {
  SetZoom(100, {0, 0});
  PageObject* box = pages.box({0, 0, 1500, 1500});
  box->as<ShapeData>()->style.fillPattern = PatternCode::Solid;
  box->as<ShapeData>()->style.fillColor = 0x0000FF;
  box->shown = false;
  view.paintNow();
  const Image before = view.picture();
  const Point middle = DocToScreenPoint({750, 750});
  DrawObjectPlaceMarker(box);
  EXPECT_EQ(view.picture().color(middle.x, middle.y), (Color{255, 128, 128}));
  OffsetObject(box, 3000, 0);
  DrawObjectPlaceMarker(box);
  EXPECT_EQ(view.picture().color(middle.x, middle.y), before.color(middle.x, middle.y));
  EXPECT_EQ(view.picture().color(middle.x + 200, middle.y), (Color{255, 128, 128}));
  HideObjectPlaceMarker();
  EXPECT_EQ(view.picture(), before);
}

TEST_F(PageViewTest, PointsOfAnOutlineComeAndGo) {
  SetZoom(100, {0, 0});
  PageObject* box = pages.box({0, 0, 3000, 1500});
  box->shown = false;
  ChangeObjectWrap(box, WrapCommand::Outside, true);
  const PageObject* outline = FindObjectReferencing(&pages.page(), box);
  ASSERT_TRUE(outline);
  view.paintNow();
  const Image before = view.picture();
  pickedOutlinePoint() = {outline->id, 0};
  DrawObjectFrameMarks(box);
  const Image shown = view.picture();
  Color inside = pageMarks.selection;  // of the one that was picked
  for (Point point : CopyWrapOutlinePoints(outline)) {
    const Point at = DocToScreenPoint(point);
    EXPECT_EQ(shown.color(at.x, at.y), inside);
    EXPECT_EQ(shown.color(at.x + pageMarks.pointSize / 2, at.y), pageMarks.selection);
    inside = pageMarks.handleInside;
  }
  DrawObjectFrameMarks(box);
  EXPECT_EQ(view.picture(), before);
}

TEST_F(PageViewTest, AnOutlineRunsBelowTheHandles) {
  SetZoom(100, {0, 0});
  PageObject* box = pages.box({1500, 1500, 3000, 3000});
  box->shown = false;
  ChangeObjectWrap(box, WrapCommand::Outside, true);
  FindObjectReferencing(&pages.page(), box)->as<OutlineData>()->points = {{1480, 1490}, {3020, 1500}, {1500, 3010}};
  view.paintNow();
  const Image before = view.picture();
  DrawObjectFrameMarks(box);
  const Image shown = view.picture();
  for (const Handle& handle : selectionHandles(*box)) {
    const auto [x, y] = handle.middle;
    EXPECT_EQ(shown.color(x, y), pageMarks.handleInside);
    EXPECT_EQ(shown.color(x - pageMarks.handleSize / 2, y), pageMarks.selection);
    EXPECT_EQ(shown.color(x, y - pageMarks.handleSize / 2), pageMarks.selection);
  }
  DrawObjectFrameMarks(box);
  EXPECT_EQ(view.picture(), before);
}

}  // namespace fv
