#include "bars/bar_records.h"

#include "bars/first_bars.h"
#include "bars/item_sizes.h"
#include "shared/item_types.h"

namespace fv {

class BarRecordsTest : public testing::Test {
 protected:
  Session session;

  static BarRef threeButtons() {
    const BarRef bar = std::make_shared<Bar>();
    bar->id = 107;
    bar->title = "Панель with a title of many letters";
    bar->side = DockSide::Left;
    bar->rowBreak = true;
    bar->rowOffset = 55;
    bar->floating = {10, 20, 110, 120};
    bar->flags = BarFlags::Shown | BarFlags::PendingEdit;
    bar->items() = {{.type = 100}, {.type = 103, .gap = 1}, {.type = ItemType::BarEntry, .value = 107}};
    return bar;
  }
};

TEST_F(BarRecordsTest, ComeBackAsTheyWere) {
  const BarRef bar = threeButtons();
  const std::vector<std::uint8_t> docked = bytesOfBars({BarOption::LargeButtons, {bar}});
  EXPECT_EQ(docked.size(), 407);
  bar->side = DockSide::Floating;
  const std::vector<std::uint8_t> floating = bytesOfBars({0, {bar}});
  EXPECT_EQ(floating.size(), 407 + 2 * 48) << "with the buttons of its caption";

  for (const auto& [bytes, side] : {std::pair(docked, DockSide::Left), std::pair(floating, DockSide::Floating)}) {
    StoredBars read;
    ASSERT_EQ(readBars(bytes, BarOwner::Main, read), BarsRead::Done);
    const Bar& back = *read.all.at(0);
    EXPECT_EQ(back.title, bar->title.substr(0, 29));
    EXPECT_EQ(back.side, side);
    EXPECT_EQ(back.rowOffset, 55);
    EXPECT_EQ(back.floating, bar->floating);
    EXPECT_EQ(back.flags, std::uint32_t(BarFlags::Shown)) << "what was typed is not kept";
    ASSERT_EQ(back.items().size(), 3);
    EXPECT_EQ(back.items()[1].gap, 1);
    EXPECT_EQ(back.items()[2].value, back.id);
  }
}

TEST_F(BarRecordsTest, NothingInThemIsTrusted) {
  const std::vector<std::uint8_t> whole = bytesOfBars({0, firstBars(BarOwner::Main)});
  StoredBars read;
  std::vector<std::uint8_t> later = whole;
  later[0] = 23;
  EXPECT_EQ(readBars(later, BarOwner::Main, read), BarsRead::OfLaterVersion);
  for (std::size_t length = 0; length < whole.size(); length += 7) {
    StoredBars part;
    const BarsRead result = readBars(Bytes(whole).first(length), BarOwner::Main, part);
    EXPECT_TRUE(result == BarsRead::Damaged || !part.all.empty()) << length;
  }
  constexpr std::size_t FirstCount = 12 + 72 + 34;
  std::vector<std::uint8_t> tooMany = whole;
  tooMany[FirstCount + 3] = 0x7F;
  EXPECT_EQ(readBars(tooMany, BarOwner::Main, read), BarsRead::Damaged);
}

}  // namespace fv
