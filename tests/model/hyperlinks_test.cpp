#include "model/stories/story_hyperlinks.h"
#include "model/test_publication.h"

namespace fv {

TEST(HyperlinkTest, GivesNumbers) {
  TestPublication test;
  for (int id = 1; id <= 3; ++id) EXPECT_EQ(AddHyperlink({}), id);
  DeleteHyperlink(2);
  EXPECT_EQ(AddHyperlink({}), 4);
  test.publication().hyperlinks[0xFFFE].id = 0xFFFE;
  EXPECT_EQ(AddHyperlink({}), 2);
  EXPECT_FALSE(DeleteHyperlink(99));
  EXPECT_EQ(test.errors, std::vector{4702});
}

TEST(HyperlinkTest, LivesAsLongAsItIsUsed) {
  TestPublication test;
  HyperlinkRecord record;
  record.linkKind = HyperlinkKind::Mail;
  record.webFlags = HyperlinkRecord::PictureProperties;
  PageObject* box = test.box({0, 0, 9, 9});
  const int id = AddHyperlink(record);
  box->hyperlinkId = std::uint16_t(id);
  EXPECT_FALSE(ReleaseHyperlink(id, HyperlinkUse::Link, box));
  EXPECT_EQ(FindHyperlink(id)->linkKind, HyperlinkKind::None);
  EXPECT_TRUE(ReleaseHyperlink(id, HyperlinkUse::PictureProperties, box));
  EXPECT_EQ(box->hyperlinkId, 0);
  EXPECT_FALSE(FindHyperlink(id));
}

TEST(HyperlinkTest, FollowsStories) {
  TestPublication test;
  PageObject* text = test.text({0, 0, 100, 100});
  StoryWords& words = text->as<TextData>()->words;
  const StoryWord link = codeWord(158, 1);
  for (int id = 1; id <= 2; ++id) AddHyperlink({});
  words.insert(2, std::vector<StoryWord>{link, 1, 'a', link, 0xFFFF, 'b', link, 2, 'c', link, 0xFFFF, link, 1, 'd'});
  EXPECT_EQ(DuplicateStoryHyperlinks(text), 2);  // 1 stands twice and stays one record
  EXPECT_EQ(GetStoryHyperlinkIds(text), (std::vector<std::uint16_t>{3, 4}));
  MarkUsedHyperlinks(test.publication());
  EXPECT_EQ(FindHyperlink(1)->useMark, 0);
  EXPECT_EQ(FindHyperlink(3)->useMark, 1);
  RemoveStoryLink(text, 3);
  EXPECT_TRUE(words == (StoryWords{0x8001, 0x8002, 'a', 'b', link, 4, 'c', link, 0xFFFF, 'd', 0x8003}));
  RemapStoryHyperlinks(text, {});
  EXPECT_TRUE(words == (StoryWords{0x8001, 0x8002, 'a', 'b', 'c', 'd', 0x8003}));
}

}  // namespace fv
