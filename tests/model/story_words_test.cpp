#include "model/stories/story_words.h"

#include <gtest/gtest.h>

#include <random>

namespace fv {

TEST(StoryWordsTest, CopiesShareUntilOneChanges) {
  StoryWords words;
  words.insert(2, std::vector<StoryWord>{'a', 'b'});
  StoryWords copy = words;
  EXPECT_TRUE(copy.sharesWith(words));
  copy.set(2, 'x');
  EXPECT_EQ(words[2], 'a');
  EXPECT_FALSE(copy == words);
  const std::uint32_t version = copy.version();
  copy = words;  // other words: lines made from the old ones must be known as such
  EXPECT_NE(copy.version(), version);
  copy.clear();
  EXPECT_TRUE(copy == (StoryWords{0x8001, 0x8002, 0x8003}));
}

TEST(StoryWordsTest, RefusesMoreThanItsLimit) {
  StoryWords words(std::vector<StoryWord>(StoryWords::MaxWords - 1, 'a'));
  EXPECT_FALSE(words.append(std::vector<StoryWord>{'b', 'c'}));
  EXPECT_EQ(words.size(), StoryWords::MaxWords - 1);
  EXPECT_TRUE(words.insert(5, std::vector<StoryWord>{'b'}));
  EXPECT_EQ(words[5], 'b');
}

TEST(StoryWordsTest, DoesWhatAPlainVectorDoes) {
  std::mt19937 random(7);
  std::vector<StoryWord> plain[2];
  StoryWords words[2] = {StoryWords(plain[0]), StoryWords(plain[1])};
  const auto below = [&](std::size_t limit) { return int(random() % limit); };
  for (int step = 0; step < 4000; ++step) {
    const int a = below(2), b = 1 - a, at = below(plain[a].size() + 1);
    switch (below(6)) {
      case 0:
      case 1: {
        const std::vector<StoryWord> more(std::size_t(below(40)), StoryWord(step));
        words[a].insert(at, more);
        plain[a].insert(plain[a].begin() + at, more.begin(), more.end());
        break;
      }
      case 2: {
        const int count = below(plain[a].size() - at + 1);
        words[a].erase(at, count);
        plain[a].erase(plain[a].begin() + at, plain[a].begin() + at + count);
        break;
      }
      case 3:
        if (plain[b].size() + at > 9000) break;
        words[a].takeFront(at, words[b]);
        plain[b].insert(plain[b].end(), plain[a].begin(), plain[a].begin() + at);
        plain[a].erase(plain[a].begin(), plain[a].begin() + at);
        break;
      case 4:
        if (plain[b].size() + at > 9000) break;
        words[a].takeBack(at, words[b]);
        plain[b].insert(plain[b].begin(), plain[a].end() - at, plain[a].end());
        plain[a].resize(plain[a].size() - at);
        break;
      case 5:
        if (plain[a].size() > 4000) break;
        words[a].insert(at, std::span(words[a].data(), std::size_t(words[a].size())));  // its own words
        {
          const std::vector<StoryWord> own = plain[a];
          plain[a].insert(plain[a].begin() + at, own.begin(), own.end());
        }
        break;
    }
    ASSERT_TRUE(std::equal(words[a].begin(), words[a].end(), plain[a].begin(), plain[a].end())) << step;
    ASSERT_EQ(std::size_t(words[b].size()), plain[b].size()) << step;
  }
}

}  // namespace fv
