#include <gtest/gtest.h>

#include "docfile/records/publication_records.h"
#include "docfile/records/story_upgrade.h"
#include "docfile/streams/font_streams.h"
#include "docfile/streams/object_streams.h"
#include "model/picture_entries.h"
#include "model/standard_objects.h"
#include "platform/testing/answers.h"
#include "test_files.h"
#include "text/test_text.h"

namespace fv {

TEST(UpgradesTest, RecordsOfOlderFilesWereShorter) {
  struct Case {
    int version;
    std::size_t size;
    bool withText;  // the alternative text came in version 94
  };
  for (const Case& each : {Case{93, 314, false}, Case{94, 618, true}, Case{96, 618, true}, Case{97, 626, true}}) {
    TestPublication test;
    HyperlinkRecord link{
        .id = 3, .linkKind = HyperlinkKind::Mail, .target = "a@b", .alternativeText = "me", .image = {}};
    ByteWriter to;
    writeRecord(to, UrlTableHead{1, {}});
    writeRecord(to, link);
    to.bytes.resize(12 + each.size);
    const Storage storage = createCompoundInMemory();
    putStream(storage, "URLTable", to.bytes);
    ASSERT_EQ(ReadUrlTable(storage, {.version = each.version}, test.publication()), FileError::None);
    const HyperlinkRecord* read = FindHyperlink(3);
    ASSERT_NE(read, nullptr) << each.version;
    EXPECT_EQ(read->target, "a@b");
    EXPECT_EQ(read->alternativeText, each.withText ? "me" : "");
  }
}

TEST(UpgradesTest, ObjectsAndPagesOfOlderFilesAreBroughtUpToDate) {
  TestPublication test;
  PageObject* box = test.box({0, 0, 100, 100});
  box->oldPageLink = 5;
  box->objectFlags = ObjectFlags::Locked;
  box->as<ShapeData>()->style.fillColor = 0x123456;
  PageObject* member = test.box({0, 0, 1, 1});
  FreePageObject(test.group({member}));
  PageObject* picture = test.add(ObjectKindCode::Picture);
  PageObject* standard = FindObjectOfType(test.publication().standardObjects, ObjectKindCode::Box);
  ASSERT_NE(standard, nullptr);
  standard->as<ShapeData>()->style.lineWidth = 40;  // not for old pictures
  test.page().layout.columns[0].top = test.page().layout.margins.top + 77;
  TestPages pages;
  ByteWriter to;
  writeObject(to, *box);
  to.bytes.erase(to.bytes.begin() + 105, to.bytes.begin() + 119);
  ByteReader from(to.bytes);
  const OwnedObject older = readObject(from, {.version = 70});
  ASSERT_TRUE(older);
  EXPECT_EQ(older->objectFlags, 0);
  EXPECT_EQ(older->as<ShapeData>()->style, box->as<ShapeData>()->style);

  ASSERT_EQ(pages.write(test), FileError::None);
  const ObjectId boxId = box->id, pictureId = picture->id;
  ObjectList& page = pages.read(test, {.version = 73});
  EXPECT_EQ(page.objects.size(), 4);  // box, lost member, the picture's new box for its line and fill, picture
  EXPECT_EQ(page.objects.first()->next()->groupId, NoObject);
  picture = page.objects.find(pictureId);
  const PageObject* newBox = picture->previous();
  EXPECT_EQ(newBox->id, picture->as<PictureData>()->style.attributeObjectId);
  EXPECT_EQ(newBox->as<ShapeData>()->style.lineWidth, 0);
  EXPECT_EQ(newBox->bounds, picture->bounds);
  box = page.objects.find(boxId);
  EXPECT_EQ(FindHyperlink(box->hyperlinkId)->targetPage, PageSlot(4));
  EXPECT_EQ(box->oldPageLink, 0);
  EXPECT_EQ(box->as<ShapeData>()->style.fillColor, 0x123456u);
  EXPECT_EQ(pages.read(test, {.version = 69}).objects.size(), 4);
  const LayoutRecord& oldest = pages.read(test, {.version = 39}).layout;  // whose columns had no height of their own
  EXPECT_EQ(oldest.columns[0].top, oldest.margins.top);
  EXPECT_EQ(pages.read(test, {.version = 97}).objects.find(boxId)->as<ShapeData>()->style.fillColor, BlackValue);
}

TEST(UpgradesTest, TheColorOfWebTextsTookTheThirdEntry) {
  const auto readWith = [](int version, bool web, int usersColors) {
    ColorTable table;
    for (int i = 0; i < usersColors; ++i)
      table.entries[ColorTable::WebText + i] = {.name = "C" + std::to_string(i), .color = 5};
    ByteWriter to;
    writeRecord(to, table);
    if (version < 95) to.bytes.erase(to.bytes.end() - 50, to.bytes.end() - 8);
    const Storage storage = createCompoundInMemory();
    putStream(storage, "ColorTable", to.bytes);
    EXPECT_EQ(ReadColorTable(storage, {.version = version}, table, web), FileError::None);
    return table;
  };
  const TestPublication test;
  const ColorTable older = readWith(94, false, 2);
  EXPECT_EQ(older.entries[3], ColorTableEntry());
  EXPECT_EQ(older.entries[4].name, "C0");
  EXPECT_EQ(older.entries[5].name, "C1");
  EXPECT_EQ(readWith(94, true, 2).entries[3].name, "[Web Text]");
  const ColorTable moved = readWith(97, false, 2);
  EXPECT_TRUE(moved.entries[3].name.empty());
  EXPECT_EQ(moved.entries[5].name, "C0");
  EXPECT_EQ(readWith(97, false, 58).usedCount(), 60);  // no room for it
}

TEST(UpgradesTest, CodesOfOlderStories) {
  struct Case {
    int version;
    std::string_view before, after;
  };
  const Case cases[] = {
      {25, "<102:550>", "<102:0>"},
      {25, "<102:160>", "<102:800>"},
      {48, "<251:450>a", "<251:4500>a"},
      {48, "x<93:1,2,3,4,5,6>y", "xy"},
      {48, "a\xA0\xA0", "a"},
      {59, "<95:2>ab", "<95:2,0,0>ab"},
      {88, "<95:1,0,4>a", "<95:1,0,3>a"},
      {89, "<95:1,0,4>a", "<95:1,0,4>a"},
      {97, "<101:1,2><104:-1,-1>", "<101:0,0><104:-1,-1>"},
      {100, "<101:1,2>", "<101:1,2>"},
  };
  TestText test;
  for (const Case& each : cases) {
    PageObject* text = test.story(each.before);
    UpgradeStoryCodes(*text, {.version = each.version});
    EXPECT_EQ(paragraphs(text), each.after) << each.version << " " << each.before;
  }
  PageObject* text = test.story("a", "<114:240>");
  text->as<TextData>()->spaceAbove = 120;
  text->as<TextData>()->spaceAboveMode = 1;
  UpgradeStoryCodes(*text, {.version = 38});
  EXPECT_EQ(text->as<TextData>()->spaceAbovePercent, 50);
  EXPECT_EQ(text->as<TextData>()->spaceAboveMode, 0);
}

TEST(UpgradesTest, StoriesOfAnotherPublicationKeepTheirFonts) {
  TestText test;
  fontTable().entries = {{.name = "Times", .faceNumber = 1, .flags = 0xFF},
                         {.name = "Arial", .faceNumber = 2, .flags = 0xFF}};
  const FontTable fonts = {{{.name = "ARIAL", .faceNumber = 1}, {.name = "Gone", .faceNumber = 7}}, 7};
  bool replaced = false;
  const SourceFile source{.fonts = &fonts, .fontsReplaced = &replaced};
  PageObject* text = test.story("<111:5>a<157:1,-2,0,2>", "<111:4>");
  UpgradeStoryCodes(*text, source);
  EXPECT_EQ(shown(text), "<1><111:8><2><61:1><111:8>a<157:1,-2,0,2><61:2><3>");
  EXPECT_FALSE(replaced);
  text = test.story("<111:28>a", "<111:4>");
  UpgradeStoryCodes(*text, source);
  EXPECT_EQ(paragraphs(text), "<111:8>a");
  EXPECT_TRUE(replaced);
}

TEST(UpgradesTest, AStoryThatBreaksOffKeepsItsSoundWords) {
  TestText test;
  ByteWriter to;
  writeObject(to, *test.story("One two"));
  to.bytes.resize(to.bytes.size() - 11);
  bool mended = false;
  ByteReader from(to.bytes);
  const OwnedObject text = readObject(from, {}, &mended);
  ASSERT_TRUE(text);
  EXPECT_TRUE(mended);
  EXPECT_EQ(shown(text.get()), "<1><2><61:1>One <3>");
}

}  // namespace fv
