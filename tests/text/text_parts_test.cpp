#include "text/flow/text_parts.h"
#include "text/doors.h"

#include "model/stories/hyperlinks.h"
#include "test_story.h"
#include "text/stories/text_format.h"

namespace fv {

namespace {
struct TextPartsTest : testing::Test, TestStory {
  std::string partsOf(FramePageId id) {
    std::string all;
    StoryFlow flow(id);
    for (PageObject* text : flow.texts()) all += notationOf(text->as<TextData>()->words) + '\n';
    return all;
  }
  static std::string TestText_shown(PageObject* text) { return notationOf(text->as<TextData>()->words); }
};
}  // namespace

// Each part begins with what is in force at the cut, and nothing of it is left when they are joined.
TEST_F(TextPartsTest, PartsHoldAllThatTheirTextNeeds) {
  const struct {
    const char* name;
    const char* text;
    const char* leading;
    const char* parts;
  } cases[] = {
      {"in a paragraph", "aaaa bbbb cccc", "",
       "<1><118:1000><2><61:1>aaaa bbbb <61:9><3>\n<1><118:1000><2><61:1>cccc<61:2><3>\n"},
      {"between paragraphs", "aaaa¶bbbb", "<221:100>",
       "<1><221:100><118:1000><2><61:1>aaaa<61:2><3>\n<1><221:100><118:1000><2><61:1>bbbb<61:2><3>\n"},
      {"at a line break", "aaaa<61:5>bbbb", "<221:100>",
       "<1><221:100><118:1000><2><61:1>aaaa<61:5><3>\n<1><221:100><118:1000><2><61:1>bbbb<61:2><3>\n"},
      {"in bold text", "aaaa <112:8>bbbb cccc", "",
       "<1><118:1000><2><61:1>aaaa <112:8>bbbb <61:9><3>\n<1><118:1000><2><112:8><61:1>cccc<61:2><3>\n"},
      {"behind bold text", "<112:8>aaaa<112:0> bbbb cccc", "<112:0>",
       "<1><112:0><118:1000><2><61:1><112:8>aaaa<112:0> bbbb "
       "<61:9><3>\n<1><112:0><118:1000><2><112:0><61:1>cccc<61:2><3>\n"},
      {"with tab stops", "<93:500,256>aaaa bbbb cccc", "<93:300,256>",
       "<1><93:300,256><118:1000><2><61:1><93:500,256>aaaa bbbb <61:9><3>\n"
       "<1><93:300,256><118:1000><2><93:500,256><61:1>cccc<61:2><3>\n"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const FramePageId id = frame(2, 1);
    write(id, {c.text}, c.leading);
    EXPECT_EQ(partsOf(id), c.parts);
    resize(id, 4);
    RunPendingReflow(ViewUpdate::Now);
    EXPECT_EQ(StoryFlow(id).texts().size(), 1u);
    std::string joined = partsOf(id);
    std::erase(joined, '|');
    EXPECT_EQ(joined, "<1>" + std::string(c.leading) + "<118:1000><2><61:1>" + c.text + "<61:2><3>\n");
  }
}

TEST_F(TextPartsTest, WhatWasChangedInOnePartStaysWhenTheyAreJoined) {
  const FramePageId id = frame(2, 1);
  write(id, {"aaaa <112:8>bbbb cccc"});
  {
    const TextReading writing(StoryFlow(id).texts()[1]);
    CursorToWord(*writing, 5);
    PutStoryCodeArgs(*writing, StoryCode::Style, {0});
  }
  PageObject* head = GatherBlock(StoryFlow(id).texts()[1]);
  EXPECT_EQ(paragraphs(head), "aaaa <112:8>bbbb <112:0>cccc");
}

TEST_F(TextPartsTest, ALinkThatIsCutHasARecordInEachPart) {
  const int link = AddHyperlink({.linkKind = HyperlinkKind::InternetPage, .target = "http://example.org"});
  const FramePageId id = frame(2, 1);
  write(id, {"aaaa <158:" + std::to_string(link) + ">bbbb cccc<158:-1> dd"});
  const std::size_t records = publication().hyperlinks.size();
  EXPECT_EQ(records, 2u);
  resize(id, 3);
  RunPendingReflow(ViewUpdate::Now);
  EXPECT_EQ(publication().hyperlinks.size(), 1u);
  EXPECT_EQ(StoryFlow(id).texts().size(), 1u);
}

TEST_F(TextPartsTest, TrackedPlacesStayWithTheirWord) {
  const FramePageId id = frame(2, 3);
  write(id, {"aaaa bbbb cccc dddd eeee"});
  PageObject* whole = StoryFlow(id).texts()[0];
  const TrackedPosition place = TrackPosition(whole, 27);  // the second "e"
  resize(id, 2);
  RunPendingReflow(ViewUpdate::Now);
  EXPECT_EQ(PositionOf(place).text, StoryFlow(id).texts()[1]);
  EXPECT_EQ(PositionOf(place).word, 7);
  {
    const TextReading writing(PositionOf(place).text);
    CursorToWord(*writing, 6);
    PutStoryString(*writing, "xx");
  }
  resize(id, 3);
  RunPendingReflow(ViewUpdate::Now);
  EXPECT_EQ(PositionOf(place).text, StoryFlow(id).texts()[0]);
  EXPECT_EQ(PositionOf(place).word, 29);
}

TEST_F(TextPartsTest, AFormatReachesAllPartsOfABlock) {
  const FramePageId id = frame(3, 1);
  write(id, {"aaaa bbbb <112:8>cccc dddd <112:0>eeee", "ffff"});
  const TextFormat format = CaptureTextFormat(story("x", "<112:16><118:1000>"));
  forEachPart(StoryFlow(id).texts()[1], [&format](PageObject& part) { ApplyTextFormat(&part, format); });
  std::string styles;
  for (PageObject* text : StoryFlow(id).texts()) {
    const TextReading reading(text);
    CursorToTextStart(*reading);
    styles += std::to_string(reading->cursor.attributes.style) + ' ';
  }
  EXPECT_EQ(styles, "16 16 16 0 ");
}

// 3,900 lines: more than one text object can hold.
TEST_F(TextPartsTest, LongBlocksStandInSeveralTextObjectsBelowEachOther) {
  frameDefaults().columns = 1;
  const FramePageId id = framePage(CreateFramePage(shownList(), {0, 0, 1000, 1000000}))->id;
  std::string half;
  for (int i = 0; i < 1950; ++i) half += "aaaa bbbb ";
  append(id, half);
  PageObject* second = append(id, half);
  SetFrameFlag(second, FrameFlags::Continues);
  RunPendingReflow(ViewUpdate::Now);
  const std::vector<PageObject*> texts = StoryFlow(id).texts();
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_EQ(textLines(texts[0]).lines.size(), 3275u);
  EXPECT_EQ(texts[0]->as<TextData>()->words.size(), 32763);  // with the end of a paragraph in the middle
  EXPECT_EQ(textLines(texts[1]).lines.size(), 625u);
  EXPECT_EQ(texts[1]->as<TextData>()->words.size(), 6259);
  EXPECT_TRUE(TestFrameFlag(texts[0], FrameFlags::FirstInColumn));
  EXPECT_FALSE(TestFrameFlag(texts[1], FrameFlags::FirstInColumn));
  EXPECT_EQ(CheckStoryFlow(key(id)), FlowFault::None);
}

}  // namespace fv
