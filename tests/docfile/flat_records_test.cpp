#include "docfile/flat/flat_records.h"

#include <gtest/gtest.h>

#include "docfile/flat/old_fonts.h"
#include "docfile/records/publication_records.h"
#include "shared/settings.h"
#include "test_files.h"
#include "text/test_text.h"

namespace fv {

using Data = std::vector<std::uint8_t>;

static Data words(std::initializer_list<int> numbers) {
  ByteWriter to;
  for (int number : numbers) to.i16(std::int16_t(number));
  return std::move(to.bytes);
}

TEST(FlatRecordsTest, BoxesOfAllVersionsHaveCorners) {
  const Data corners = words({10, 20, 110, 20, 110, 220, 10, 220});
  Data newer = words({10, 20, 110, 220, 10, 20, 110, 220});
  newer.insert(newer.end(), corners.begin(), corners.end());
  newer.resize(flatSize(FlatRecord::Shape, 59));
  for (const Data& shape :
       {convertRecord(FlatRecord::Shape, 30, words({10, 20, 110, 220})), convertRecord(FlatRecord::Shape, 59, newer)}) {
    ByteReader from(shape);
    for (int place : {10, 20, 110, 220, 10, 20, 110, 220, 10, 20, 110, 20, 110, 220, 10, 220})
      EXPECT_EQ(from.i32(), place);
  }
}

TEST(FlatRecordsTest, FramesKeepTheirFlags) {
  Data old(flatSize(FlatRecord::Frame, 59));
  old[532] = 7;
  old[545] = FramePageFlags::BoxHeld >> 8;
  const Data record = convertRecord(FlatRecord::Frame, 59, old);
  FramePage page;
  ByteReader from(record);
  ASSERT_TRUE(readRecord(from, page));
  EXPECT_EQ(page.id, FramePageId(7));
  EXPECT_EQ(page.flags, FramePageFlags::BoxHeld);
}

TEST(FlatRecordsTest, ColorsFindTheirPlace) {
  struct Case {
    int version, colors;
    bool lastIsKept;
  };
  for (const Case& each : {Case{31, 30, true}, {43, 61, false}, {43, 61, true}}) {
    ByteWriter old;
    old.u16(std::uint16_t(each.colors));
    for (int i = 0; i < each.colors; ++i) {
      const bool isFree = each.version == 43 && each.lastIsKept && i == 20;
      const std::string name = isFree ? "" : "Color " + std::to_string(i);
      old.append(asBytes(name));
      old.bytes.resize(2 + 36 * std::size_t(i) + 30);
      old.u32(std::uint32_t(i) + 1);
      old.u16(0);
    }
    const Storage storage = createCompoundInMemory();
    putStream(storage, "ColorTable", convertRecord(FlatRecord::Colors, each.version, old.bytes));
    ColorTable table;
    ASSERT_EQ(ReadColorTable(storage, {.version = each.version}, table, false), FileError::None);
    EXPECT_EQ(table.entries[ColorTable::FirstUserEntry].name, "Color 3");
    EXPECT_EQ(FindColorEntry(table, ColorValue(each.colors)) >= 0, each.lastIsKept) << each.version;
    EXPECT_EQ(table.usedCount(), each.version == 31 ? 30 : 60);
  }
}

TEST(FlatRecordsTest, PagesOfTheFirstTablesKeepTheirOrder) {
  Data old(flatSize(FlatRecord::PageTable, 45));
  const Data start = words({3, 0, 1, 2, 0, 1, -1, 0});  // count, first number, first slot; from 10 on the next slots
  std::copy(start.begin(), start.end(), old.begin());
  for (int slot = 0; slot < 3; ++slot) old[std::size_t(610 + 4 * slot)] = std::uint8_t(100 + slot);
  const Data table = convertRecord(FlatRecord::PageTable, 45, old);
  ByteReader from(table);
  for (int number : {3, 1, 2, 3}) EXPECT_EQ(from.u16(), number);
  from.seek(56);
  for (int next : {1, -1, 0}) EXPECT_EQ(from.i16(), next);
  for (int place : {100, 101, 102}) EXPECT_EQ(from.i32(), place);
  EXPECT_EQ(from.left(), 3u * (4 + 2));
}

TEST(FlatRecordsTest, FormatsOfPicturesWereToldByTheirNames) {
  struct Case {
    int version, kind;
    std::string_view name, format;
    int kindNow;
  };
  for (const Case& each : {Case{40, 0, "C:\\PICS.OLD\\A.PCX", "PCX", 107},
                           {40, 110, "", "wmf", 110},
                           {40, 104, "A.PCX", "bmp", 104},
                           {59, 108, "A.WMF", "", 111}}) {
    Data old(flatSize(FlatRecord::PictureEntry, each.version));
    std::copy(each.name.begin(), each.name.end(), old.begin() + 4);
    old[84] = std::uint8_t(each.kind);
    const Data entry =
        withoutPlaces(FlatRecord::PictureEntry, convertRecord(FlatRecord::PictureEntry, each.version, old));
    EXPECT_EQ(stored::loadText(Bytes(entry).subspan(1576, 520)), each.format);
    EXPECT_EQ(entry[524], each.kindNow);
  }
}

TEST(FlatRecordsTest, OldFontsAndLetters) {
  TestText test;
  WriteSetting("FVFontMapInfo", "Varlo Sans", "Arial");
  OldFonts fonts(
      {{{.name = "?Gone", .faceNumber = 1}, {.name = "Varlo Sans", .faceNumber = 2}, {.name = "gone", .faceNumber = 5}},
       5});
  const auto convert = [&](std::string_view story) {
    PageObject* text = test.story(story);
    StoryWords& words = text->as<TextData>()->words;
    std::vector<StoryWord> changed(words.begin(), words.end());
    fonts.convertStory(changed);
    words = StoryWords(changed);
    return paragraphs(text);
  };
  EXPECT_EQ(convert("<111:9>a<112:1>b<111:8>c"), "<111:8><112:8>a<112:9>b<111:8><112:1>c");
  EXPECT_FALSE(fonts.isTold());
  EXPECT_EQ(convert("<111:22>\x80"
                    "a\x81\x8B"),
            "<111:4><112:16>\x93"
            "a\x94\x8B");
  EXPECT_TRUE(fonts.isTold());
  EXPECT_EQ(fonts.table().entries.size(), 2u);
  EXPECT_EQ(convert("<111:28>a"), "<111:12>a");
  EXPECT_EQ(fonts.table().entries.back().name, "Times New Roman");
}

}  // namespace fv
