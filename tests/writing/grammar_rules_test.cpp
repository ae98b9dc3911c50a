#include "writing/proofing/grammar_rules.h"

#include "docfile/proof_language.h"
#include "docfile/test_store.h"
#include "shared/strings.h"

namespace fv {

class GrammarRulesTest : public testing::Test {
 protected:
  // Each error as "kind: where it stands > what is right".
  std::string check(std::string_view language, std::string_view text, CheckLevel level = CheckLevel::All) {
    setProofLanguage(store.publication(), language);
    const std::string sentence = latinOfUtf8(text);
    std::string told;
    for (const ProofError& error : checkSentence(sentence, level, states)) {
      told += (told.empty() ? "" : "; ") + std::to_string(error.kind) + ": " +
              sentence.substr(std::size_t(error.start), std::size_t(error.length));
      if (!error.alternatives.empty()) told += " > " + error.alternatives[0];
      EXPECT_FALSE(error.message.empty() || error.explanation.empty()) << told;
    }
    return utf8OfLatin(told);
  }

  TestStore store;
  RuleStates states;
};

TEST_F(GrammarRulesTest, EachLanguageHasItsErrors) {
  const struct {
    const char *language, *text, *errors;
  } cases[] = {
      {"en_US", "He did (not) recieve 3 lettres.", "1: recieve; 1: lettres"},
      {"en_US", "A rec\x19ieve of www.example.com", "1: rec\x19ieve"},
      {"fr", "Ma sœur Œdipe aime l'œuvre.", ""},
  };
  for (const auto& [language, text, errors] : cases) EXPECT_EQ(check(language, text), errors) << text;
}

}  // namespace fv
