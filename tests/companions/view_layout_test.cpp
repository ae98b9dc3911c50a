#include "companions/view_layout.h"

#include <gtest/gtest.h>

namespace fv::companions {

TEST(ViewLayout, CardsFillRowsAndScrollByThem) {
  ViewLayout layout{.metrics = {{58, 48}, {0, 0}, 0}, .room = {200, 100}, .count = 10};
  EXPECT_EQ(layout.columns(), 3);
  EXPECT_EQ(layout.rows(), 4);
  EXPECT_EQ(layout.cellOf(1), (Rect{58, 0, 116, 48}));
  EXPECT_EQ(layout.lastFirstRow(), 2);
  layout.firstRow = 2;
  EXPECT_EQ(layout.cellOf(9), (Rect{0, 48, 58, 96}));
  EXPECT_EQ(layout.pictureAt({58, 96}), 9);  // its edges belong to it
  EXPECT_EQ(layout.pictureAt({70, 60}), -1);
  layout.details = true;
  EXPECT_EQ(layout.columns(), 1);
  EXPECT_EQ(layout.pictureAt({190, 10}), 2);  // on its texts
}

TEST(ViewLayout, ASmallWindowStillShowsOne) {
  const ViewLayout layout{.room = {40, 30}, .count = 3};
  EXPECT_EQ(layout.columns(), 1);
  EXPECT_EQ(layout.rowsInView(), 1);
  EXPECT_EQ(layout.lastFirstRow(), 2);
}

}  // namespace fv::companions
