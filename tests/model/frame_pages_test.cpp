#include "model/frames/frame_chains.h"
#include "model/frames/frame_page_in_force.h"
#include "model/test_publication.h"

namespace fv {

static FrameIndex frameAt(int top) { return CreateFramePage(nullptr, {0, top, 5000, top + 1000}); }

TEST(FramePageTest, GivesEachFrameABoxAndAChain) {
  TestPublication test;
  const FrameIndex first = frameAt(0), second = frameAt(2000);
  EXPECT_EQ(framePage(first)->id, FramePageId(1));
  EXPECT_EQ(framePage(second)->id, FramePageId(2));
  EXPECT_NE(PageMasterId(FramePageId(1)), PageMasterId(FramePageId(2)));
  EXPECT_EQ(BoxPageId(PageBoxItem(FramePageId(2))), FramePageId(2));
  EXPECT_EQ(BoxPageId(test.box({0, 0, 9, 9})), NoFramePage);
  EXPECT_EQ(chainRecord(framePage(first)->chainKey)->name, "untitled");
  EXPECT_EQ(FindPageIndex(PageLevel), PageLevelIndex);
  EXPECT_EQ(FindPageIndex(FramePageId(9)), NoFrameIndex);
}

TEST(FramePageTest, ExchangesLayoutsWithTheRecordInForce) {
  TestPublication test;
  frameAt(0);
  frameAt(2000);
  const LayoutBlocks ofPage = currentLayout()->blocks();
  EXPECT_EQ(GoToPage(FramePageId(1)), PageLevel);
  currentLayout()->margins.left = 500;
  EXPECT_EQ(GoToPage(FramePageId(2)), FramePageId(1));
  EXPECT_EQ(GoToPage(FramePageId(1)), FramePageId(2));
  EXPECT_EQ(currentLayout()->margins.left, 500);
  EXPECT_EQ(GoToPage(FramePageId(99)), NoFramePage);
  EXPECT_EQ(shownPage().layoutFrame, FramePageId(1));
  currentLayout()->margins.left = 700;
  GoToPage(FramePageId(1));  // without keeping the change
  EXPECT_EQ(currentLayout()->margins.left, 500);

  const FrameIndex index = FindPageIndex(FramePageId(1));
  CopyPageLayout(index, LayoutCopy::ToReference);
  currentLayout()->margins.left = 900;
  CopyPageLayout(index, LayoutCopy::FromReference);
  GoToPage(FramePageId(2));
  GoToPage(FramePageId(1));
  EXPECT_EQ(currentLayout()->margins.left, 500);

  test.addPage();
  ObjectList* first = shownList();
  GoToObject(PageNumber(2), VisitMode::Command);
  EXPECT_TRUE(first->layout.blocks() == ofPage);  // no frame's layout is left in the page's record
  EXPECT_EQ(shownPage().layoutFrame, PageLevel);
}

TEST(FramePageTest, LinksFramesInTextOrder) {
  TestPublication test;
  const FrameIndex one = frameAt(0), two = frameAt(2000), three = frameAt(4000);
  LinkFramePages(three, one);
  LinkFramePages(one, two);  // 3, 1, 2
  const ChainKey key = framePage(three)->chainKey;
  EXPECT_EQ(FindPageByMaster(key, 1), FramePageId(3));
  EXPECT_EQ(FindPageByMaster(key, -1), FramePageId(2));
  EXPECT_EQ(std::ranges::count(test.publication().frames.chains, ChainKey(-1), &ChainRecord::key), 2);
  UnlinkFramePage(test.publication().frames, one);
  EXPECT_EQ(framePage(three)->next, FramePageId(2));
  EXPECT_EQ(framePage(two)->previous, FramePageId(3));
  EXPECT_EQ(PageMasterId(FramePageId(1)), NoChain);
  framePage(two)->next = FramePageId(3);  // a damaged file: the walk still ends
  EXPECT_TRUE(isFrame(FindPageByMaster(key, -1)));
}

TEST(FramePageTest, TellsWhereNewTextWouldGo) {
  TestPublication test;
  const FrameIndex one = frameAt(0);
  EXPECT_EQ(GetTextTargetState(one).state, 0x500002u);
  const FrameIndex two = frameAt(2000);
  LinkFramePages(one, two);
  EXPECT_EQ(GetTextTargetState(one).state, 0x400080u);
  PageObject* text = test.text({0, 0, 5000, 500}, FramePageId(1));
  EXPECT_EQ(GetTextTargetState(one).state, 0x400080u);  // a click has made it, no letter was typed
  text->as<TextData>()->words.insert(2, std::array<StoryWord, 1>{'a'});
  EXPECT_EQ(GetTextTargetState(one).state, 0x1A00004u);
  EXPECT_EQ(GetTextTargetState(two).state, 0x1A00200u);
  EXPECT_EQ(GetTextTargetState(two).target, FramePageId(1));
  SetFramePage(text, FramePageId(2));
  EXPECT_EQ(GetTextTargetState(two).state, 0x1A00040u);
  InitTextFrameRecord(UnlinkObject(&test.page(), text));
  EXPECT_EQ(framePage(two)->frameCount, 0);
  EXPECT_EQ(LocatePageObject(FramePageId(2)), text);
  EXPECT_EQ(GetTextTargetState(two).state, 0x1A00100u);  // none of it has room
}

TEST(FramePageTest, FlagsAllUsedFramesAtOnce) {
  TestPublication test;
  const FrameIndex one = frameAt(0), two = frameAt(2000);
  SetPageFlag(framePage(two)->id, FramePageFlags::Free, FlagOp::Set);
  SetPageFlag(PageLevel, FramePageFlags::LayoutPending, FlagOp::Set);
  EXPECT_TRUE(framePage(one)->flags & FramePageFlags::LayoutPending);
  EXPECT_FALSE(framePage(two)->flags & FramePageFlags::LayoutPending);
  SetPageFlag(PageLevel, FramePageFlags::Free, FlagOp::Clear);
  EXPECT_TRUE(framePage(two)->flags & FramePageFlags::Free);
  EXPECT_FALSE(framePage(one)->flags & FramePageFlags::Free);
  EXPECT_EQ(frameAt(0), two);  // a free record is used again
}

TEST(LayoutTest, LaysOutEqualColumns) {
  TestPublication test;
  const struct {
    std::uint32_t count, gutter;
    int width, columns;
  } cases[] = {{3, 283, 3651, 3}, {0, 283, 11520, 1}, {25, 0, 576, 20}};
  for (const auto& [count, gutter, width, columns] : cases) {
    SetMarginBox(1440, 0, 12960, 9000);
    ColumnSettings settings{count, gutter};
    LayOutEqualColumns(&settings, false);
    EXPECT_EQ(CountLayoutGuides(), columns);
    EXPECT_EQ(currentLayout()->columns[columns - 1].width, width);
    EXPECT_EQ(currentLayout()->columns[columns - 1].bottom, 9000);
    EXPECT_EQ(currentLayout()->columns[columns].top, GuideUnused);
  }
  Margins margins{std::uint32_t(-1), 100, 100, 100};  // a negative margin becomes the half
  ClampMarginsToArea(margins, {0, 0, 9000, 12000});
  EXPECT_EQ(margins.right, 4500u);
  EXPECT_EQ(margins.left, 100u);
}

}  // namespace fv
