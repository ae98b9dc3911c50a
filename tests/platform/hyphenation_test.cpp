#include "platform/files/hyphenation.h"

#include <gtest/gtest.h>

#include "test_data.h"

#include "platform/testing/scripted_hyphenator.h"

namespace fv {

static std::string shown(const std::string& word, BreakPoints points) {
  std::string text;
  for (std::size_t i = 0; i < word.size(); ++i) {
    text += word[i];
    if (points != 0 && (points & breakAfter(int(i) + 1))) text += '-';
  }
  return text;
}

TEST(Hyphenation, WordsBreakByTheDictionaryOfTheirLanguage) {
  struct Case {
    const char* language;
    std::string word;  // letters of the page
    std::string broken;
  };
  for (const Case& c : std::initializer_list<Case>{{"en_US", "hyphenation", "hy-phen-ation"},
                                                   {"en_US", "HYPHENATION", "HY-PHEN-ATION"},
                                                   {"de_DE",
                                                    "\xDC"
                                                    "bergr\xF6\xDF"
                                                    "e",
                                                    "\xDC"
                                                    "ber-gr\xF6-\xDF"
                                                    "e"},
                                                   {"de_XX", "Silbentrennung", "Sil-ben-tren-nung"},
                                                   {"fr",
                                                    "\xE9"
                                                    "cole",
                                                    "\xE9"
                                                    "cole"},
                                                   {"en_US", "I", "I"},
                                                   {"en_US", std::string(65, 'a'), std::string(65, 'a')}}) {
    const auto hyphenator = openHyphenator(c.language);
    ASSERT_TRUE(hyphenator) << c.language;
    EXPECT_EQ(shown(c.word, hyphenator->breaks(c.word).points), c.broken);
  }
  EXPECT_EQ(openHyphenator("xx_XX"), nullptr);
  EXPECT_EQ(openHyphenationFile("/nowhere.dic"), nullptr);
}

TEST(Hyphenation, SomeBreaksChangeTheSpellingAndBack) {
  const auto hyphenator = openHyphenationFile(testFile("platform/respelling.dic"));
  ASSERT_TRUE(hyphenator);
  for (const auto& [word, broken] : std::initializer_list<std::pair<std::string, std::string>>{
           {"Schiffahrt", "Schiff-fahrt"}, {"Zucker", "Zuk-ker"}, {"ZUCKER", "ZUK-KER"}}) {
    const WordBreaks breaks = hyphenator->breaks(word);
    ASSERT_EQ(breaks.changed.size(), 1u) << word;
    const ChangedSpelling& changed = breaks.changed[0];
    EXPECT_EQ(shown(changed.word, changed.points), broken);
    EXPECT_EQ(hyphenator->originalSpelling(changed.word, changed.points), word);
  }
  EXPECT_EQ(hyphenator->originalSpelling("Makkaroni", breakAfter(2)), "");
}

TEST(Hyphenation, TestsScriptTheirWords) {
  ScriptedHyphenator script{"hy-phen", "Zucker>Zuk-ker"};
  EXPECT_EQ(script.breaks("hyphen"), (WordBreaks{breakAfter(2), {}}));
  EXPECT_EQ(script.breaks("Zucker"), (WordBreaks{0, {{"Zukker", breakAfter(3)}}}));
  EXPECT_EQ(script.originalSpelling("Zukker", breakAfter(3)), "Zucker");
}

}  // namespace fv
