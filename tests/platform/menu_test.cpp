#include "platform/desktop/windows/menu.h"

#include <gtest/gtest.h>

#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

MenuItem item(std::string text, int id) {
  MenuItem item;
  item.text = std::move(text);
  item.id = id;
  return item;
}

// The tree as one line: ids, submenus in brackets, "-" for a separator.
std::string shape(const MenuItems& items) {
  std::string text;
  for (const MenuItem& item : items) {
    if (!text.empty()) text += ' ';
    text += item.isSeparator() ? "-" : item.popup ? "[" + shape(item.children) + "]" : std::to_string(item.id);
  }
  return text;
}

MenuItems sample() {
  return {item("&Solid", 1), subMenu("&Weight", {item("1 pt", 11), item("More...\tCtrl+W", 5)}),
          subMenu("&Color", {item("Black", 21), subMenu("Shade", {item("10%", 31), item("More...", 5)})}),
          item("Line...", 5)};
}

TEST(MenuItemsTest, ChangeEveryItemOfACommand) {
  MenuItems items = sample();
  EXPECT_EQ(enableMenuItem(items, 5, false), 3);
  EXPECT_FALSE(findMenuItem(items, 5)->enabled);
  EXPECT_TRUE(findMenuItem(items, 31)->enabled);
  EXPECT_EQ(checkMenuItem(items, 99, true), 0);
  EXPECT_EQ(findMenuItem(items, 99), nullptr);
}

TEST(MenuItemsTest, SeparatorsStandOnlyBetweenItems) {
  MenuItems items = {
      menuSeparator(), item("a", 1), menuSeparator(), menuSeparator(), subMenu("b", {item("c", 2), menuSeparator()}),
      menuSeparator()};
  dropIdleSeparators(items);
  EXPECT_EQ(shape(items), "1 - [2]");
}

TEST(MenuBarTest, ShowsTheTreeAsItIsWhenAMenuOpens) {
  TestApplication app;
  MenuBar bar;
  std::vector<int> chosen, highlighted;
  bar.items = {subMenu("&File", {item("&New\tCtrl+N", 1), item("&Open", 2)}), subMenu("&Edit", {item("&Undo", 3)})};
  bar.opening = [&](int index) {
    if (index == 1) enableMenuItem(bar.items, 3, false), bar.items[1].children.push_back(item("&Cut", 4));
  };
  bar.chosen = [&](int id) { chosen.push_back(id); };
  bar.highlighted = [&](int id) { highlighted.push_back(id); };
  const Window window = app.openWindow();
  window.setMenuBar(bar);
  handleWaitingEvents();

  bar.open();
  app.player.key(Key::Right).key(Key::Enter).run();
  EXPECT_EQ(chosen, std::vector{4}) << "a disabled command was passed over";
  EXPECT_EQ(highlighted.back(), 0);
}

// Escape closes the menu, but leaves the keyboard with the bar.
TEST(MenuBarTest, KeysThatTheBarHasNoUseForGoToThePageAfterEscape) {
  TestApplication app;
  const Window window = app.openWindow();
  const Canvas page = Canvas::create(window.content(), {0, 0, 200, 100}, {});
  std::vector<Key> heard;
  page.setHandlers({.key = [&](const KeyEvent& event) {
    if (event.down) heard.push_back(event.key);
    return true;
  }});
  page.show(true);
  page.focus();
  MenuBar bar;
  bar.items = {subMenu("&File", {item("&New", 1)}), subMenu("&Edit", {item("&Undo", 3)})};
  window.setMenuBar(bar);
  handleWaitingEvents();

  const std::vector<Key> keys = {Key::Delete, Key::PageDown, Key::F2};
  for (const Key key : keys) {
    bar.open();
    app.player.key(Key::Escape).key(Key::Right).key(key).run();
  }
  EXPECT_EQ(heard, keys);
}

TEST(PopupMenuTest, GivesTheCommandThatIsChosen) {
  TestApplication app;
  const Window window = app.openWindow();
  const MenuItems items = {item("&Left", 7), menuSeparator(), item("&Right", 8)};
  Answers answers;
  answers.menu(8).byHand().byHand();
  EXPECT_EQ(runPopupMenu(window, items, {200, 200}), 8);
  app.player.key(Key::Down).key(Key::Enter);
  EXPECT_EQ(runPopupMenu(window, items, {200, 200}), 7);
  app.player.key(Key::Escape);
  EXPECT_EQ(runPopupMenu(window, items, {200, 200}), 0);
}

}  // namespace
}  // namespace fv
