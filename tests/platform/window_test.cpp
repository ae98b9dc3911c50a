#include "platform/desktop/windows/window.h"

#include <gtest/gtest.h>

#include "platform/desktop/program_messages.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/test_application.h"

namespace fv {

class WindowTest : public testing::Test, protected TestApplication {};

TEST_F(WindowTest, PlaceStateAndEnd) {
  int placed = 0;
  bool mayClose = false;
  const Window window =
      Window::create("One", {10, 20, 410, 320}, {.placed = [&] { ++placed; }, .closing = [&] { return mayClose; }});
  EXPECT_FALSE(window.isShown());
  window.show();
  handleWaitingEvents();
  EXPECT_EQ(window.content().size(), (Size{400, 300}));
  placed = 0;
  window.setPlace({10, 20, 410, 320});  // where it is
  handleWaitingEvents();
  EXPECT_EQ(placed, 0);
  window.show(ShowState::Maximized);
  handleWaitingEvents();
  EXPECT_GT(placed, 0);
  EXPECT_EQ(window.showState(), ShowState::Maximized);
  EXPECT_EQ(window.place(), (Rect{10, 20, 410, 320}));
  EXPECT_EQ(mainWindow(), window);

  EXPECT_FALSE(window.close());
  EXPECT_TRUE(window.isShown());
  mayClose = true;
  EXPECT_TRUE(window.close());
  EXPECT_FALSE(window.isShown());
  const Canvas content = window.content();
  window.destroy();
  EXPECT_FALSE(window || content || mainWindow());
}

// While somebody writes in the story editor, the main window is disabled and its close button still there.
TEST_F(WindowTest, AWindowThatWaitsForAnotherStaysOpenAndHearsNoClicks) {
  const Window window = Window::create("One", {10, 20, 410, 320}, {});
  const Window owned = Window::create("Two", {50, 60, 210, 220}, {}, window);
  const Canvas button = Canvas::create(window.content(), {0, 0, 30, 30}, {});
  int clicks = 0;
  button.setHandlers({.mouse = [&](const MouseEvent& event) { clicks += event.action == MouseAction::Press; }});
  button.show(true);
  window.show();
  owned.show();
  player.click(button, {10, 10}).run();
  window.enable(false);
  player.click(button, {10, 10}).run();
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(window.close());
  EXPECT_TRUE(window.isShown() && owned.isShown());
  window.enable(true);
  EXPECT_TRUE(window.close());
}

TEST_F(WindowTest, FloatingCanvasesComeAndGoWithTheirOwner) {
  const Window window = Window::create("One", {10, 20, 410, 320}, {});
  const Canvas bar = Canvas::createFloating(window, {50, 50, 100, 100}, {});
  int painted = 0;
  bar.setHandlers({.paint = [&](const PaintRequest&) { ++painted; }});
  bar.show(true);
  handleWaitingEvents();
  EXPECT_TRUE(bar.isShown());
  EXPECT_EQ(painted, 0);
  window.show();
  handleWaitingEvents();
  EXPECT_EQ(painted, 1);
  window.hide();
  handleWaitingEvents();
  bar.invalidate();
  handleWaitingEvents();
  EXPECT_EQ(painted, 1);
  window.destroy();
  EXPECT_FALSE(bar);
}

TEST_F(WindowTest, OtherProgramsReachAWindowByItsNumber) {
  std::string heard;
  const Window window = Window::create("One", {0, 0, 100, 100},
                                       {.message = [&](int number, const std::string& text, std::uint32_t sender) {
                                         heard += std::to_string(number) + text + std::to_string(sender);
                                         return number == 3;
                                       }});
  const std::uint32_t number = window.number();
  ASSERT_NE(number, 0u);
  EXPECT_TRUE(windowExists(number));
  EXPECT_FALSE(windowExists(number + 1));
  EXPECT_FALSE(windowExists(12345));
  EXPECT_TRUE(sendToWindow(number, 3, "Über uns", 7));
  EXPECT_FALSE(sendToWindow(number, 4, ""));
  EXPECT_FALSE(sendToWindow(number, 3, std::string(LongestMessage + 1, 'x')));
  EXPECT_EQ(heard, "3Über uns740");
  window.destroy();
  EXPECT_FALSE(windowExists(number));
}

}  // namespace fv
