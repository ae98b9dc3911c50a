#include "platform/files/settings_store.h"

#include <gtest/gtest.h>

#include "test_folder.h"

namespace fv {

using Names = std::vector<std::string>;

TEST(SettingsStoreTest, KeepsAnyNameAndText) {
  TestFolder folder;
  const std::string path = folder / "sub/settings";
  const Names texts = {"", " a ", "=[x]", "50%20 %", "#1", "two\nlines\r\t", "C:\\x\\", "Größe \x01"};
  {
    SettingsStore store(path);
    for (const std::string& text : texts) store.write("Help\\" + text, text + "k", text);
    store.write("", "Top", "1");
  }
  SettingsStore store(path);
  for (const std::string& text : texts) EXPECT_EQ(store.read("Help\\" + text, text + "k"), text) << text;
  EXPECT_EQ(store.read("", "Top"), "1");
}

TEST(SettingsStoreTest, FindsTheExactNameBeforeOneInAnotherCase) {
  TestFolder folder;
  SettingsStore store(folder / "settings");
  store.write("List", "Name", "1");
  store.write("List", "name", "2");
  store.write("List\\Inner", "a", "3");
  store.write("List\\Other\\Deep", "a", "4");
  EXPECT_EQ(store.read("list", "name"), "2");
  EXPECT_EQ(store.read("list", "NAME"), "1");
  EXPECT_EQ(store.read("List", "No"), std::nullopt);
  EXPECT_EQ(store.keys("List"), (Names{"Name", "name"}));
  EXPECT_EQ(store.sections("List"), (Names{"Inner", "Other"}));
  store.clear("List");
  EXPECT_EQ(store.keys("List"), Names());
  EXPECT_EQ(store.read("List\\Inner", "a"), "3");
  store.removeTree("List");
  EXPECT_FALSE(store.hasSection("List"));
}

TEST(SettingsStoreTest, TwoProgramsKeepEachOthersChanges) {
  TestFolder folder;
  SettingsStore one(folder / "settings"), two(folder / "settings");
  one.write("A", "x", "1");
  ASSERT_EQ(one.save(), FileError::None);
  EXPECT_EQ(two.read("A", "x"), "1");
  one.write("A", "y", "2");
  two.write("A", "z", "3");
  two.remove("A", "x");
  ASSERT_EQ(two.save(), FileError::None);
  ASSERT_EQ(one.save(), FileError::None);
  EXPECT_EQ(one.keys("A"), (Names{"z", "y"}));
  EXPECT_EQ(two.keys("A"), (Names{"z", "y"}));
}

}  // namespace fv
