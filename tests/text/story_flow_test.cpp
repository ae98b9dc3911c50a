#include "text/story_flow.h"

#include <random>

#include "test_story.h"

namespace fv {

namespace {
struct StoryFlowTest : testing::Test, TestStory {};
}  // namespace

TEST_F(StoryFlowTest, TextFillsColumnsLineByLine) {
  struct Block {
    const char* text;
    std::uint32_t flags = 0;
    const char* leading = "";
  };
  const struct {
    const char* name;
    std::vector<int> frames;  // columns of each, of the lines below
    int lines;
    std::vector<Block> blocks;
    const char* shown;
  } cases[] = {
      {"fits", {1}, 3, {{"aaaa bbbb cccc dddd eeee"}}, "aaaa bbbb/cccc dddd/eeee|"},
      {"runs over", {1}, 2, {{"aaaa bbbb cccc dddd eeee"}}, "aaaa bbbb/cccc dddd|eeee;"},
      {"goes on", {2}, 2, {{"aaaa bbbb cccc dddd eeee"}}, "aaaa bbbb/cccc dddd|eeee|"},
      {"to the next frame", {1, 1}, 2, {{"aaaa bbbb cccc dddd eeee"}}, "aaaa bbbb/cccc dddd|eeee|"},
      {"empty line", {1}, 3, {{"aa¶¶bb"}}, "aa//bb|"},
      {"blocks below each other", {2}, 2, {{"aaaa"}, {"bbbb"}, {"cccc"}}, "aaaa/bbbb|cccc|"},
      {"new column", {2}, 3, {{"aaaa"}, {"bbbb", FrameFlags::StartsColumn}, {"cccc"}}, "aaaa|bbbb/cccc|"},
      {"new frame", {2, 1}, 3, {{"aaaa"}, {"bbbb", FrameFlags::StartsFrame}}, "aaaa||bbbb|"},
      {"new column at the start", {2}, 3, {{"aaaa", FrameFlags::StartsColumn}}, "aaaa||"},
      {"kept together",
       {2},
       3,
       {{"aaaa aaaa aaaa"}, {"bbbb cccc dddd", FrameFlags::NeverSplit}},
       "aaaa aaaa/aaaa|bbbb cccc/dddd|"},
      {"too high to be kept together",
       {2},
       3,
       {{"aaaa aaaa bbbb bbbb cccc cccc dddd dddd eeee", FrameFlags::NeverSplit}},
       "aaaa aaaa/bbbb bbbb/cccc cccc|dddd dddd/eeee|"},
      {"too large for any column", {3}, 3, {{"aaaa"}, {"bbbb", 0, "<114:2000>"}, {"cccc"}}, "aaaa|||bbbb;cccc;"},
      {"dropped capital",
       {3},
       3,
       {{"xxxx"}, {"aaaa aaaa bbbb bbbb cccc cccc dddd dddd", 0, "<157:1,-1,0,3>"}},
       nullptr},
      {"field", {2}, 2, {{"xxxx xxxx aaaa <95:9,0,3>bbbb cccc"}}, "xxxx xxxx|aaaa bbbb/cccc|"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const FramePageId id = frame(c.frames[0], c.lines);
    for (std::size_t i = 1; i < c.frames.size(); ++i) linkedFrame(id, c.frames[i], c.lines);
    for (const Block& block : c.blocks) append(id, block.text, block.leading, block.flags);
    RunPendingReflow(ViewUpdate::Now);
    if (c.shown) {
      EXPECT_EQ(shown(id), c.shown);
    } else {
      EXPECT_EQ(StoryFlow(id).textsOfColumn(0).size(), 1u);  // the capital's paragraph begins behind the line
    }
    EXPECT_EQ(CheckStoryFlow(key(id)), FlowFault::None);
  }
  EXPECT_TRUE(errors.empty());
}

}  // namespace fv
