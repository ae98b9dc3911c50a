#include <gtest/gtest.h>

#include "frame/commands/accelerators.h"
#include "frame/commands/dispatcher.h"
#include "frame/commands/menu_tree.h"
#include "frame/program/recent_files.h"
#include "model/view_words.h"
#include "shared/command_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "test_folder.h"

namespace fv {
namespace {

using enum CommandId;

class MenusTest : public testing::Test {
 protected:
  MenusTest() {
    std::vector<std::string> arguments{"/ini", folder.path()};
    InitSettingsLocation(arguments);
    connectCommands(programHub());
  }
  static std::vector<std::string> names(const MenuItems& items) {
    std::vector<std::string> found;
    for (const MenuItem& item : items) found.push_back(menuLabel(item.text));
    return found;
  }
  static const MenuItem& menuCalled(const MenuItems& items, std::string_view name) {
    for (const MenuItem& item : items) {
      if (item.text == name) return item;
    }
    throw std::runtime_error(std::string(name));
  }
  static void expectNoIdleSeparators(const MenuItems& items) {
    for (std::size_t i = 0; i < items.size(); ++i) {
      const bool idle = i == 0 || i + 1 == items.size() || items[i + 1].isSeparator();
      EXPECT_FALSE(items[i].isSeparator() && idle);
      expectNoIdleSeparators(items[i].children);
    }
  }

  Session session;
  TestFolder folder;
};

TEST_F(MenusTest, LevelAndWayOfPublishingChooseTheItems) {
  const MenuFacts facts{.publication = true};
  const std::vector<std::string> paper{"&File",       "&Edit",  "&Page",      "A&rrange", "&Text",
                                       "Attri&butes", "Too&ls", "&MailMerge", "&Help"};
  MenuItems items = menuItems(MenuId::Bar, facts);
  EXPECT_EQ(names(items), paper);
  EXPECT_TRUE(findMenuItem(items, numberOf(Revert)));
  expectNoIdleSeparators(items);

  viewWords().interfaceWord = 2;
  items = menuItems(MenuId::Bar, facts);
  EXPECT_FALSE(findMenuItem(items, numberOf(Revert)));
  EXPECT_TRUE(findMenuItem(items, numberOf(Save)));
  expectNoIdleSeparators(items);

  viewWords().preferences |= Preferences::WebPublishing;
  std::vector<std::string> web = paper;
  web[7] = "&Web";
  EXPECT_EQ(names(menuItems(MenuId::Bar, facts)), web);
}

TEST_F(MenusTest, OneCommandInSeveralMenusKnowsWhatItChanges) {
  const MenuItems items =
      menuItems(MenuId::Bar, {.selection = {.kind = ObjectKindCode::Line, .line = true}, .publication = true});
  const MenuItems& attributes = menuCalled(items, "Attri&butes").children;
  const int ofLine = itemNumber(numberOf(ColorBlack), ObjectKindCode::Line);
  const int ofFill = itemNumber(numberOf(ColorBlack), ObjectKindCode::RoundedBox);
  ASSERT_TRUE(findMenuItem(attributes, ofLine) && findMenuItem(attributes, ofFill));
  EXPECT_TRUE(findMenuItem(attributes, ofLine)->enabled);
  EXPECT_FALSE(findMenuItem(attributes, ofFill)->enabled);
}

TEST_F(MenusTest, ShortcutsAreThoseThatTheMenusShow) {
  const Modifiers control{.control = true};
  struct Case {
    Key key;
    Modifiers modifiers;
    CommandId command;
  };
  const Case cases[] = {
      {keyOf('s'), control, Save},
      {keyOf('0'), control, ZoomPage},
      {keyOf('0'), {.shift = true, .control = true}, ZoomPage},  // as on a French keyboard
      {keyOf('s'), {.shift = true, .control = true}, CommandId{}},
      {Key::F7, {}, CheckSpelling},
      {Key::F7, {.shift = true}, Thesaurus},
      {Key::KeypadMinus, {.control = true, .alt = true}, KernApart},
      {keyOf('-'), control, CommandId{}},  // types a hyphenation point
      {Key::Delete, {}, CommandId{}},
      {keyOf('s'), {}, CommandId{}},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(CommandId(FindAccelerator({.key = c.key, .modifiers = c.modifiers})), c.command) << int(c.key);
  }
  SetAcceleratorTable(AcceleratorTable::Embedding);
  EXPECT_EQ(FindAccelerator({.key = keyOf('S'), .modifiers = control}), numberOf(Save));
  EXPECT_EQ(FindAccelerator({.key = keyOf('B'), .modifiers = control}), 0);
}

TEST_F(MenusTest, RecentFilesStandInTheOrderOfTheirUse) {
  for (int i = 1; i <= 16; ++i) noteRecentFile(RecentList::Publications, "/home/a/" + std::to_string(i) + ".fvp");
  EXPECT_EQ(recentFiles(RecentList::Publications).size(), 15u);
  noteRecentFile(RecentList::Publications, "/home/A/14.fvp");
  const std::vector<std::string> paths = recentFiles(RecentList::Publications);
  EXPECT_EQ(std::vector(paths.begin(), paths.begin() + 3),
            (std::vector<std::string>{"/home/A/14.fvp", "/home/a/16.fvp", "/home/a/15.fvp"}));
  EXPECT_EQ(recentFileText(numberOf(RecentPublication2)), "&2. /home/a/16.fvp");
  EXPECT_EQ(recentFileText(numberOf(RecentPublication5)), "") << "four are shown";
  WriteSetting("Recent FVP List", "NumberOnMenu", "12");
  EXPECT_NE(recentFileText(numberOf(RecentPublication9)), "");
  EXPECT_EQ(recentFileText(numberOf(RecentPublication10)), "");

  Session next;  // after a new start
  EXPECT_EQ(recentFiles(RecentList::Publications), paths);
}

TEST(ShortenedPaths, KeepTheNameAndTheStart) {
  const std::string fits = "/home/somebody/newsletters/april-05.fvp";
  EXPECT_EQ(ShortenPathForDisplay(fits.substr(0, 38)), fits.substr(0, 38));
  EXPECT_EQ(ShortenPathForDisplay(fits), "/home/somebody/.../april-05.fvp");
  EXPECT_EQ(escapedForMenu("a&b"), "a&&b");
}

}  // namespace
}  // namespace fv
