#include "model/colors/color_list.h"
#include "model/colors/color_queries.h"
#include "model/doors.h"
#include "model/test_publication.h"

namespace fv {

TEST(ColorTableTest, AddsNamedColors) {
  TestPublication test;
  ColorTable table;
  EXPECT_EQ(FindColorEntry(table, WhiteValue), 2);
  EXPECT_EQ(FindColorEntry(table, 0x0000FF), -1);
  EXPECT_TRUE(AddColorEntry(table, 0x0000FF, " Red "));
  std::string name = " red";
  EXPECT_EQ(FormatColorEntryName(table, name), 4);
  EXPECT_FALSE(AddColorEntry(table, 1, "RED"));
  int added = 0;
  for (int i = 0; i < 57; ++i) added += AddColorEntry(table, ColorValue(i), "Color " + std::to_string(i));
  EXPECT_EQ(added, 56);
  EXPECT_EQ(HexTextToColor("#FF8000"), 0x0080FFu);
}

TEST(ColorTableTest, ReplacesColorsWhereverTheyAre) {
  TestPublication test;
  PageObject* text = test.text({0, 0, 100, 100});
  const std::vector<StoryWord> red = {codeWord(101, 2), 0, 0xFF};
  text->as<TextData>()->words.insert(1, red);
  const PageNumber second = test.addPage();
  PageObject* beyond =
      AppendObject(GetPageObjects(second), CreateObject(ObjectKindCode::Box));  // not on the page shown
  beyond->as<ShapeData>()->style.fillColor = 0xFF;
  const ColorValue blue = 0xFF0000;
  EXPECT_TRUE(ReplaceColorEverywhere(test.publication(), 0xFF, nullptr));
  EXPECT_FALSE(ReplaceColorEverywhere(test.publication(), 0x123456, nullptr));
  EXPECT_TRUE(ReplaceColorEverywhere(test.publication(), 0xFF, &blue));
  EXPECT_EQ(text->as<TextData>()->words[2], 0xFF);
  EXPECT_EQ(text->as<TextData>()->words[3], 0);
  EXPECT_EQ(beyond->as<ShapeData>()->style.fillColor, blue);
  EXPECT_TRUE(PageTableFlag(second, PageFlags::Modified));  // so it is written before it leaves memory
  EXPECT_EQ(shownPage().number, PageNumber(1));
}

TEST(ColorListTest, ListsColorsInTheirOrder) {
  TestPublication test;
  EXPECT_EQ(test.publication().colors.usedCount(), 14);  // eleven to begin with
  test.publication().colors = ColorTable();
  AddColorEntry(test.publication().colors, 0xFF, "Red");
  test.publication().colors.entries[9] = {.name = "Far", .color = 3};
  const auto texts = [](const ColorListSource& source) {
    std::string all;
    for (int item = ColorItem::None; (item = NextColorListItem(source, item).item) != ColorItem::None;) {
      all += ColorListItemText(source, item).text + ";";
    }
    return all;
  };
  EXPECT_EQ(texts({.kind = 221}), "[Register];[Clear];[White];[Black];Red;Far;");
  EXPECT_EQ(texts({.kind = 225}), "[White];[Black];Red;Far;");
  EXPECT_EQ(texts({.kind = 225, .colorContext = true}), "[Register];[White];[Black];Red;Far;");
  EXPECT_EQ(texts({.kind = 221, .attribute = 6214}), "[Original];[White];[Black];Red;Far;");
  const std::array<int, 2> inks{ColorItem::Cyan, ColorItem::Black};
  EXPECT_EQ(texts({.kind = 226, .items = inks}), "Cyan;Black;");
  EXPECT_TRUE(NextColorListItem({.kind = 221, .currentColor = 0xFF}, 1).current);
}

TEST(ColorQueryTest, MapsOldLibraryNumbers) {
  const std::pair<int, int> cases[] = {{34, 34}, {35, 42}, {490, 565}, {491, 567}};
  for (const auto& [old, now] : cases) EXPECT_EQ(MapLegacyPantoneNumber(old), now);
}

}  // namespace fv
