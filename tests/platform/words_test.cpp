#include <gtest/gtest.h>

#include <algorithm>

#include "platform/files/code_page.h"
#include "platform/files/spelling.h"
#include "platform/files/thesaurus.h"

namespace fv {

// Letters of the page from readable ones.
static std::string page(std::string_view text) {
  std::string letters;
  for (const char32_t character : charactersOfUtf8(text)) letters += char(codeOfCharacter(character).value());
  return letters;
}

TEST(Spelling, WrongWordsAreFoundAndMended) {
  struct Case {
    const char* language;
    const char* wrong;
    const char* right;
  };
  for (const Case& c : {Case{"en_US", "recieve", "receive"}, Case{"de_DE", "Schiffahrt", "Schifffahrt"},
                        Case{"de_XX", "Grösse", "Größe"}, Case{"fr_FR", "apeller", "appeler"}}) {
    const auto speller = openSpeller(c.language);
    ASSERT_TRUE(speller) << c.language;
    EXPECT_TRUE(speller->check(page(c.right))) << c.right;
    EXPECT_FALSE(speller->check(page(c.wrong))) << c.wrong;
    const auto suggestions = speller->suggestions(page(c.wrong));
    EXPECT_NE(std::ranges::find(suggestions, page(c.right)), suggestions.end()) << c.wrong;
    speller->add(page(c.wrong));
    EXPECT_TRUE(speller->check(page(c.wrong))) << c.wrong;
  }
  EXPECT_EQ(openSpeller("xx"), nullptr);
}

TEST(Thesaurus, WordsOfOneMeaningAreFoundInEachForm) {
  const auto thesaurus = openThesaurus("en_GB");
  ASSERT_TRUE(thesaurus);
  for (const char* word : {"house", "HOUSE", "houses"}) {
    const std::vector<Meaning> meanings = thesaurus->look(word);
    ASSERT_FALSE(meanings.empty()) << word;
    EXPECT_TRUE(std::ranges::any_of(meanings, [](const Meaning& meaning) {
      return meaning.partOfSpeech == "noun" && std::ranges::count(meaning.synonyms, "household") == 1;
    })) << word;
  }
  for (const char* word : {"xyzzy", "is", "has"}) EXPECT_TRUE(thesaurus->look(word).empty()) << word;
  EXPECT_EQ(openThesaurus("xx"), nullptr);
}

}  // namespace fv
