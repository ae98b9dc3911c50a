#include "storyeditor/transfer_text.h"

#include <gtest/gtest.h>

#include "storyeditor/clipboard.h"
#include "storyeditor/test_host.h"

namespace fv::storyeditor {

static std::string written(const StoryText& story) {
  std::string text;
  for (int i = 0; i < story.size(); ++i) text += blockText(story[i], story.looks());
  return readable(text);
}

TEST(TransferText, ComesBackAsItWent) {
  TestHost host;
  for (const std::string text : {"{b\"Body\" 1,2}{e}plain|", "{b\"Body\" 1,2}{p229*}{ta720 256}{ta1440 256}{e}one|two|",
                                 "{b\"A\" 1,2}{e}a {s8}bold{s0} c{x 12 7}d|{b\"B\" 1,3}{f4}{e}next|",
                                 "{b\"A\" 1,2}{e}see {h1}apple/green{h0}apples on {d1 -1 25}\x1C{d0}|",
                                 "{b\"A\" 1,2}{e}hy\x1F-p\x1F"
                                 "0hen, \x1F"
                                 "Dn\x1F"
                                 "0ever|",
                                 "{b\"A\" 1,2}{e}tab{ta500 256}s{ta900 256}more{e}none|"}) {
    EXPECT_EQ(written(readStory(coded(text), std::make_shared<Looks>(host))), text);
  }
}

TEST(TransferText, DamageCostsOnlyWhatIsDamaged) {
  TestHost host;
  const std::pair<std::string, std::string> cases[] = {
      {"", "{e}|"},
      {"words alone", "{e}words alone|"},
      {"{b\"A\" 1,2}{e}cut{s8", "{b\"A\" 1,2}{e}cut|"},
      {"{b\"A\" 1,2}{e}open {h1}entry", "{b\"A\" 1,2}{e}open {h1}entry{h0}|"},
      {"{b\"A\" 1,2}{e}\x1C\x19loose marks|", "{b\"A\" 1,2}{e}loose marks|"},
  };
  for (const auto& [text, expected] : cases) {
    EXPECT_EQ(written(readStory(coded(text), std::make_shared<Looks>(host))), expected) << text;
  }
}

TEST(TransferText, UnsavedWritingKeepsItsPlacesAndWhatIsGone) {
  TestHost host;
  const auto looks = std::make_shared<Looks>(host);
  StoryText story = readStory(coded("{b\"A\" 1,2}{e}one|{b\"A\" 1,3}{e}two|{b\"A\" 1,4}{e}three|"), looks);
  story.remove({{1, 0}, {2, 0}});
  const std::string gone = coded("{b\"A\" 1,3}{e}");
  story.insert({0, 1}, "x", 0);
  const SavedStory saved = readState(stateText(story, {{1, 2}, {0, 1}, 30}, {gone}), looks);
  EXPECT_EQ(written(saved.story), written(story));
  EXPECT_EQ(saved.places.caret, (Place{1, 2}));
  EXPECT_EQ(saved.places.anchor, (Place{0, 1}));
  EXPECT_EQ(saved.places.top, 30);
  EXPECT_EQ(saved.gone, std::vector{gone});
  EXPECT_TRUE(saved.story[0].changed);
  EXPECT_FALSE(saved.story[1].changed);
}

TEST(ClipBlock, HoldsLooksAndStyles) {
  TestHost host;
  const auto looks = std::make_shared<Looks>(host);
  const StoryText story = readStory(coded("{b\"A\" 1,2}{e}a{s8}b|{b\"B\" 1,3}{f1}{e}v{h1}x/{h0}c|"), looks);
  const std::vector<Piece> pieces = story.pieces({{0, 0}, {1, 3}});
  const std::vector<std::uint8_t> block = clipBlock(pieces, *looks);
  const std::vector<Piece> back = readClipBlock(block, *looks);
  ASSERT_EQ(back.size(), 2u);
  for (std::size_t i = 0; i < 2; ++i) {
    EXPECT_EQ(back[i].letters, pieces[i].letters);
    EXPECT_EQ(back[i].runs, pieces[i].runs);
    EXPECT_EQ(back[i].head, pieces[i].head);
  }
  // Whatever is damaged is read whole or not at all.
  for (std::size_t at = 0; at < block.size(); ++at) {
    std::vector<std::uint8_t> damaged = block;
    damaged[at] ^= 0xFF;
    readClipBlock(damaged, *looks);
    damaged.resize(at);
    readClipBlock(damaged, *looks);
  }
}

}  // namespace fv::storyeditor
