#include "writing/proofing/sentences.h"

#include "docfile/proof_language.h"
#include "docfile/test_store.h"
#include "shared/strings.h"

namespace fv {

static std::vector<std::string> sentencesOf(std::string_view text) {
  const std::string chunk = latinOfUtf8(text) + "\x1a";
  std::vector<std::string> all;
  int from = 0;
  while (const auto sentence = nextSentence(chunk, from)) {
    all.push_back(utf8OfLatin(chunk.substr(std::size_t(sentence->start), std::size_t(sentence->length))));
    from = sentence->start + sentence->length;
  }
  return all;
}

TEST(SentencesTest, AreWhatAReaderTakesForOne) {
  TestStore store;
  const struct {
    const char* language;
    const char* text;
    std::vector<std::string> sentences;
  } cases[] = {
      {"en_US", "  ", {}},
      {"en_US", "One. Two!  Three?", {"One.", "Two!", "Three?"}},
      {"en_US",
       "Ask Dr. Hill, J. Doe etc. about 3.5 kg... or so. Done",
       {"Ask Dr. Hill, J. Doe etc. about 3.5 kg... or so.", "Done"}},
      {"en_US", "“Go!” he said. “I will.” She left.", {"“Go!” he said.", "“I will.”", "She left."}},
      {"en_US",
       "He (see above. And below.) said: “I came. I saw.” Then he left.",
       {"He (see above. And below.) said: “I came. I saw.”", "Then he left."}},
      {"de_DE", "Am 3. Mai usw. „Kommt er?“ Ja.", {"Am 3. Mai usw. „Kommt er?“", "Ja."}},
      {"fr", "« Vraiment ? » dit-il. Oui !", {"« Vraiment ? » dit-il.", "Oui !"}},
  };
  for (const auto& [language, text, sentences] : cases) {
    setProofLanguage(store.publication(), language);
    EXPECT_EQ(sentencesOf(text), sentences) << text;
  }
}

}  // namespace fv
