#include "bars/item_layout.h"

#include "bars/first_bars.h"
#include "bars/floating.h"

namespace fv {

class ItemLayoutTest : public testing::Test {
  Session session;
};

static BarRef firstBar(std::string_view title) {
  for (const BarRef& bar : firstBars(BarOwner::Main)) {
    if (bar->title == title) return bar;
  }
  ADD_FAILURE() << title;
  return std::make_shared<Bar>();
}

TEST_F(ItemLayoutTest, DockedBarsAreAsLongAsTheirItems) {
  const Bar standard = *firstBar("Standard");
  EXPECT_EQ(barSize(standard, DockSide::Top), (Size{587, 40}));

  Bar context = *firstBar("Context");
  const struct {
    std::uint32_t contexts;
    int length;
  } cases[] = {{65, 779}, {38, 771}, {24, 873}, {256, 770}};
  for (const auto& c : cases) {
    while (context.sets[context.current].contexts != c.contexts) ++context.current;
    EXPECT_EQ(LayoutBarItems(context, DockSide::Top).size.width, c.length) << c.contexts;
    context.current = 0;
  }
  EXPECT_EQ(barSize(context, DockSide::Top).width, 873) << "room for each of its sets";

  context.current = 0;
  const BarLayout text = LayoutBarItems(context, DockSide::Top);
  EXPECT_EQ(text.items[0].width(), 144);
  EXPECT_EQ(text.items[1].width(), 188);
  EXPECT_EQ(text.items[2].width(), 104);
  EXPECT_EQ(text.items[0].height(), 30);
  EXPECT_TRUE(LayoutBarItems(context, DockSide::Top, 300).items[1].empty()) << "cut off at the end of the dock";
}

TEST_F(ItemLayoutTest, FloatingBarsSnapToFullRows) {
  Bar bar;
  bar.items().assign(12, {.type = 100});
  std::vector<int> widths;
  for (const Size& size : floatingSizes(bar)) widths.push_back(size.width);
  EXPECT_EQ(widths, (std::vector{40, 72, 104, 136, 200, 392}));
  EXPECT_EQ(SnapFloatingSize(bar, {150, 0}).width, 136);
  EXPECT_EQ(SnapFloatingSize(bar, {0, 70}, true).width, 392);
}

}  // namespace fv
