#include "shared/page_sizes.h"

#include <gtest/gtest.h>

#include "shared/session.h"

namespace fv {

class PageSizes : public testing::Test {
 protected:
  PageSizes() { addBuiltInPageSizes(); }
  Session session_;
};

TEST_F(PageSizes, OwnSizesComeAndGo) {
  AddPageSize({.name = "Ticket", .width = 4000, .height = 2000});
  EXPECT_EQ(GetPageSize("ticket")->columnGap, 240);
  AddPageSize({.name = "TICKET", .width = 5000, .height = 2000, .columns = 2, .columnGap = 100});
  EXPECT_EQ(GetPageSize("Ticket")->name, "Ticket");
  EXPECT_EQ(GetPageSize("Ticket")->width, 5000);
  EXPECT_EQ(GetPageSize("Ticket")->columns, 2);

  // A paper keeps its size and can't be deleted.
  AddPageSize({.name = "A4", .width = 1, .height = 1, .margins = {720, 720, 720, 720}});
  EXPECT_EQ(GetPageSize("A4")->width, 11906);
  EXPECT_EQ(GetPageSize("A4")->margins.left, 720);
  const std::size_t count = pageSizes().size();
  for (const char* name : {"A4", "CustomPaper", "nothing"}) DeletePageSize(name);
  EXPECT_EQ(pageSizes().size(), count);
  DeletePageSize("Ticket");
  EXPECT_EQ(FindPageSize("Ticket"), -1);
}

TEST_F(PageSizes, Check) {
  const struct {
    PageMargins margins;
    int width, height;
    PageSizeFault fault;
  } cases[] = {
      {{}, 31680, 500, PageSizeFault::None},
      {{}, 31681, 500, PageSizeFault::Width},
      {{}, 499, 500, PageSizeFault::Width},
      {{}, 500, 31681, PageSizeFault::Height},
      {{600, 400, 0, 0}, 1000, 0, PageSizeFault::SideMargins},
      {{600, 399, 500, 500}, 1000, 1000, PageSizeFault::HeightMargins},
  };
  for (const auto& c : cases) EXPECT_EQ(CheckPageSize(c.margins, c.width, c.height), c.fault) << c.width;
}

}  // namespace fv
