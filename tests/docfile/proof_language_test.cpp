#include "docfile/proof_language.h"

#include <fstream>

#include "shared/settings.h"
#include "test_store.h"

namespace fv {

TEST(ProofLanguageTest, SettingsNameLanguagesWithDictionariesOfTheirOwn) {
  TestStore store;
  std::ofstream(store.folder / "harbour.aff") << "SET UTF-8\n";
  std::ofstream(store.folder / "harbour.dic") << "3\nsail\nlicense\netc.\n";
  std::ofstream(LocalConfigFolder() + "/old.txt") << "7 1 Klabauter\n8 1 foreign\n";
  WriteSetting("Languages", "Harbour", "1, 7, 128, 4, " + (store.folder / "harbour") + ", , , 1");
  WriteSetting("General", "OldUserDictionary", "old.txt");
  setProofLanguage(store.publication(), "Harbour");
  EXPECT_EQ(store.publication().proofLanguage, 0x04801007u);
  const std::pair<const char*, bool> cases[] = {
      {"sail", true},       {"sale", false},          {"(sail),", true}, {"Klabauter", true},
      {"foreign", false},   {"etc.", true},           {"etc", false},    {"U.S.", true},
      {"license(s)", true}, {"license(sale)", false}, {"fsf.org", true}, {"1990", true},
  };
  for (const auto& [word, right] : cases) EXPECT_EQ(isSpeltRight(&store.publication(), word), right) << word;
}

}  // namespace fv
