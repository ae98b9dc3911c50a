#include "platform/files/secrets.h"

#include <gtest/gtest.h>

#include "platform/files/folders.h"
#include "test_folder.h"

namespace fv {
namespace {

class SecretsTest : public testing::Test {
 protected:
  SecretsTest() { setenv("XDG_CONFIG_HOME", folder.path().c_str(), 1); }
  ~SecretsTest() override { setenv("XDG_CONFIG_HOME", before.c_str(), 1); }

  const std::string before = configFolder();
  TestFolder folder;
};

TEST_F(SecretsTest, AreReadAgainOnlyAsTheyWereWritten) {
  for (const std::string& secret : {std::string(), std::string("geheim"), std::string("\0ü\n", 4)}) {
    const std::string stored = protect(secret);
    EXPECT_EQ(unprotect(stored), secret);
    EXPECT_NE(protect(secret), stored);  // equal secrets don't look equal
    for (std::size_t i = 0; i < stored.size(); ++i) {
      std::string damaged = stored;
      damaged[i] = damaged[i] == 'A' ? 'B' : 'A';
      EXPECT_EQ(unprotect(damaged), std::nullopt) << i;
      EXPECT_EQ(unprotect(stored.substr(0, i)), std::nullopt);
    }
  }
  EXPECT_EQ(outputOf("stat -c %a " + folder.path() + "/folvanta/*"), "600\n");
}

TEST_F(SecretsTest, AreLostWithTheirKey) {
  const std::string stored = protect("geheim");
  removeFolder(folder.path());
  EXPECT_EQ(unprotect(stored), std::nullopt);
  EXPECT_EQ(unprotect(protect("new")), "new");
  EXPECT_EQ(unprotect(stored), std::nullopt);
}

}  // namespace
}  // namespace fv
