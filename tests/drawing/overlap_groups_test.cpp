#include "drawing/pages/overlap_groups.h"

#include "drawing/pages/page_cells.h"
#include "drawing/test_view.h"

namespace fv {
namespace {

// Objects are called by letters, in the order in which they were put on the page.
struct OverlapGroups : testing::Test, TestPages {
  PageObject* hotSpot(const Rect& rect) {
    PageObject* object = box(rect);
    object->viewFlags |= ViewFlags::HotSpot;
    return object;
  }
  PageObject* inColumn(const Rect& rect, bool first) {
    PageObject* object = text(rect, FramePageId(1));
    SetFrameFlag(object, FrameFlags::FirstInColumn, first ? FlagOp::Set : FlagOp::Clear);
    return object;
  }
  char letterOf(const PageObject* wanted) {
    char letter = 'A';
    for (const PageObject& object : page().objects) {
      if (&object == wanted) break;
      ++letter;
    }
    return letter;
  }
  std::string groups() {
    std::string all;
    for (const OverlapGroup& group : overlapGroups()) {
      if (!all.empty()) all += ' ';
      for (const PageObject* object : group.objects) all += letterOf(object);
      if (group.framed) all += '!';
    }
    return all;
  }
  std::string cells() {
    std::string all;
    for (const PageCell& cell : pageCells(PageNumber(1))) {
      for (const CellObject& each : cell.objects) all += letterOf(each.object);
      all += cell.isText ? " text " : " ";
    }
    return all;
  }
};

}  // namespace

TEST_F(OverlapGroups, WhatMeetsDirectlyOrThroughOthersIsOneGroup) {
  box({0, 0, 1000, 1000});
  box({3000, 0, 4000, 1000});
  PageObject* between = box({1000, 500, 3000, 700});
  box({0, 2000, 1000, 3000});
  EXPECT_EQ(groups(), "ABC!") << "edges that touch meet";
  OffsetObject(between, 0, 5000);
  EXPECT_EQ(groups(), "");

  // Together they surround the fourth, which neither touches.
  box({-1500, 1500, -1200, 4000});
  box({-1500, 3500, 1500, 4000});
  EXPECT_EQ(groups(), "DEF!");
}

TEST_F(OverlapGroups, TextsOfAColumnBelongTogetherAndBecomeAPictureTogether) {
  CreateFramePage(nullptr, {0, 0, 4500, 1000});
  PageObject* head = inColumn({0, 0, 2000, 500}, true);
  inColumn({0, 400, 2000, 900}, false);
  inColumn({2500, 0, 4500, 500}, true);
  EXPECT_EQ(groups(), "");
  EXPECT_EQ(cells(), "BC text D text ");
  const PageObject* photo = add(ObjectKindCode::Ole, {1500, 800, 2200, 3000});
  EXPECT_EQ(groups(), "BCE!");
  EXPECT_EQ(cells(), "D text BCE ");
  EXPECT_TRUE(WillExportAsPicture(*photo) && WillExportAsPicture(*head));
  EXPECT_FALSE(WillExportAsPicture(*photo->previous()));
}

TEST_F(OverlapGroups, HotSpotsMakeAPictureOfATextButNotOneOfTwoPictures) {
  add(ObjectKindCode::Ole, {0, 0, 1500, 1500});
  add(ObjectKindCode::Ole, {1600, 0, 3000, 1500});
  text({0, 3000, 1500, 3300});
  PageObject* spot = hotSpot({1000, 500, 2500, 1000});
  EXPECT_EQ(groups(), "BD") << "it covers more of the second one";
  OffsetObject(spot, -1000, 2300);
  EXPECT_EQ(groups(), "CD!");
  OffsetObject(spot, 0, 3000);
  EXPECT_EQ(groups(), "");
  EXPECT_TRUE(WillExportAsPicture(*spot)) << "a clear one";
}

TEST_F(OverlapGroups, CellsAreWholePixelsOfThePage) {
  const Rect sheet = GetListDefaults(nullptr).rect();
  const auto cellOf = [&](const Rect& r) {
    box(offsetRect(r, sheet.left, sheet.top));
    const Rect cell = pageCells(PageNumber(1)).back().rect;
    page().objects.clear();
    return cell;
  };
  EXPECT_EQ(cellOf({151, 307, 1499, 1501}), (Rect{10, 20, 100, 101}));
  EXPECT_EQ(cellOf({-500, -500, 150, 150}), (Rect{1, 0, 10, 10})) << "cut at the page's edge";
  text(offsetRect({-1600, 300, -50, 600}, sheet.left, sheet.top));
  EXPECT_TRUE(pageCells(PageNumber(1)).empty()) << "beside the page";
  EXPECT_EQ(cellOf({300, 300, 301, 9000}).width(), 1);
}

TEST_F(OverlapGroups, OneRecordHoldsThePropertiesOfAGroup) {
  PageObject* first = box({0, 0, 1000, 1000});
  PageObject* second = box({500, 0, 1500, 1000});
  EXPECT_FALSE(FindWebProperties(*first, false));
  EXPECT_TRUE(publication().hyperlinks.empty());

  const auto linked = [](PageObject* object, HyperlinkRecord record) {
    object->hyperlinkId = std::uint16_t(AddHyperlink(record));
  };
  linked(first, {.alternativeText = "Harbour", .webFlags = HyperlinkRecord::PictureProperties});
  linked(second, {.linkKind = HyperlinkKind::Mail, .webFlags = HyperlinkRecord::PictureProperties});
  ASSERT_TRUE(FindWebProperties(*second, true));
  EXPECT_EQ(FindWebProperties(*second, true)->alternativeText, "Harbour");
  EXPECT_EQ(FindHyperlink(second->hyperlinkId)->webFlags, 0u) << "the link stays";

  PageObject* alone = box({0, 3000, 1000, 4000});
  const HyperlinkRecord* made = FindWebProperties(*alone, true);
  EXPECT_TRUE(made && made == FindHyperlink(alone->hyperlinkId));
}

}  // namespace fv
