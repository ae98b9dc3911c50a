#include "text/lines/respelled_breaks.h"

#include "platform/testing/scripted_hyphenator.h"
#include "test_story.h"

namespace fv {

namespace {
struct RespelledBreaksTest : testing::Test, TestStory {
  RespelledBreaksTest() {
    setHyphenator(std::make_unique<ScriptedHyphenator>(
        std::initializer_list<std::string_view>{"Schiffahrt>Schiff-fahrt", "Zucker>Zuk-ker", "asszony>asz-szony",
                                                "omaatje>oma-tje", "re\353el>re-eel", "paral\267lel>paral-lel"}));
  }
};
}  // namespace

TEST_F(RespelledBreaksTest, LinesShowTheSpellingOfTheBreakAndStoriesKeepTheWord) {
  const struct {
    const char* text;
    const char* lines;
  } cases[] = {
      {"aaa Schiffahrt", "aaa Schiff-/fahrt"},
      {"aaaa Schiffahrt", "aaaa/Schiffahrt"},
      {"aaaa (Zucker).", "aaaa (Zuk-/ker)."},
      {"aaaaa asszony", "aaaaa asz-/szony"},
      {"aaaa omaatje", "aaaa oma-/tje"},
      {"aaaaaa re\353el", "aaaaaa re-/eel"},
      {"aaaa paral\267lel", "aaaa paral-/lel"},
      {"aaaaa Zucker", "aaaaa Zuk-/ker"},
      {"aaaaaa Zu<112:8>ck<112:0>er", "aaaaaa/Zucker"},
  };
  for (const auto& each : cases) {
    PageObject* text = story(each.text, "<118:1000><191:0>");
    BreakLines(text);
    EXPECT_EQ(linesOf(text), each.lines);
    const StoryWords& words = text->as<TextData>()->words;
    EXPECT_EQ(letters(words, 0, words.size()), letters(wordsOf(each.text), 0, words.size()));
    forgetLines(*text);  // read from the marks, as after opening a file
    EXPECT_EQ(linesOf(text), each.lines);
  }
}

// The file was made where the word breaks so; here it does not.
TEST_F(RespelledBreaksTest, AnotherDictionaryBreaksStoredLinesItsOwnWay) {
  PageObject* text = story("aaaaa Zucker aaaaa Zucker", "<118:1000><191:0>");
  BreakLines(text);
  EXPECT_EQ(linesOf(text), "aaaaa Zuk-/ker aaaaa/Zucker");
  setHyphenator(nullptr);
  EXPECT_EQ(linesOf(text), "aaaaa Zuk-/ker aaaaa/Zucker");
  forgetLines(*text);
  EXPECT_EQ(linesOf(text), "aaaaa/Zucker/aaaaa/Zucker");
}

TEST_F(RespelledBreaksTest, WordsOfOlderStoriesGetTheirOwnLettersBack) {
  const auto stored = [](std::string_view notation, std::string_view changedWord) {
    StoryWords words = wordsOf(notation);
    const std::size_t at = notation.find(changedWord.substr(0, 3));
    int letter = int(at);
    for (std::size_t i = 0; i < changedWord.size(); ++i, ++letter) {
      words.set(letter, StoryWord(words[letter] | WordMarks::Respelled));
    }
    return words;
  };
  StoryWords words = stored("aa Schiff|~fahrt bb", "Schifffahrt");
  EXPECT_TRUE(restoreSpellings(words));
  EXPECT_EQ(notationOf(words), "aa Schif|~fahrt bb");
  EXPECT_FALSE(restoreSpellings(words));
  words = stored("aa Zuk|~ker bb", "Zukker");
  EXPECT_TRUE(restoreSpellings(words));
  EXPECT_EQ(notationOf(words), "aa Zuc|~ker bb");
  words = stored("aa oma|~tje b", "omatje");
  EXPECT_TRUE(restoreSpellings(words));
  EXPECT_EQ(notationOf(words), "aa omaa|~tje b");
  words = stored("aa Mak|~karoni b", "Makkaroni");  // unknown here: it stays as it was shown
  EXPECT_FALSE(restoreSpellings(words));
  EXPECT_EQ(notationOf(words), "aa Mak|~karoni b");
}

}  // namespace fv
