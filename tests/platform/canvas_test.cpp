#include "platform/desktop/windows/canvas.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/desktop/windows/caret.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/testing/test_application.h"

namespace fv {

class CanvasTest : public testing::Test, protected TestApplication {
 protected:
  Window window = openWindow({200, 100});

  // Fills the window and paints itself white.
  Canvas whiteCanvas() {
    const Canvas canvas = Canvas::create(window.content(), {0, 0, 200, 100}, {});
    canvas.setHandlers({.paint = [this, canvas](const PaintRequest& request) {
      paints.push_back(request);
      canvas.surface().fillRect(canvas.area(), Brush::solid(White));
    }});
    canvas.show(true);
    handleWaitingEvents();
    return canvas;
  }

  std::vector<PaintRequest> paints;
};

static void drawMarks(const Canvas& canvas) {
  Surface& marks = canvas.marks();
  const Pen blue{.color = {53, 88, 212}, .width = 3};
  marks.rectangle(Rect{10, 10, 60, 60}, blue, Brush::none());
  marks.line({5, 7}, {90, 43}, blue);
  marks.fillRect(Rect{20, 20, 150, 40}, Brush::solid(Color{53, 88, 212, 60}));
}

TEST_F(CanvasTest, MarksDrawnTwiceAreGoneExactly) {
  const Canvas canvas = whiteCanvas();
  const Image before = canvas.picture();
  drawMarks(canvas);
  EXPECT_NE(canvas.picture(), before);
  canvas.surface().fillRect(Rect{0, 0, 5, 5}, Brush::solid(Black));  // below the marks, at any time
  drawMarks(canvas);
  canvas.surface().fillRect(Rect{0, 0, 5, 5}, Brush::solid(White));
  EXPECT_EQ(canvas.picture(), before);
}

TEST_F(CanvasTest, APaintTakesTheMarksOfItsRegionAway) {
  const Canvas canvas = whiteCanvas();
  const Image before = canvas.picture();
  drawMarks(canvas);
  canvas.invalidate(Rect{0, 0, 100, 100});
  canvas.paintNow();
  EXPECT_EQ(canvas.picture().color(30, 30), White);
  EXPECT_NE(canvas.picture().color(130, 30), White);
  canvas.invalidate();
  canvas.paintNow();
  EXPECT_EQ(canvas.picture(), before);
}

TEST_F(CanvasTest, WithoutRedrawTheRegionGrowsAndIsPaintedInOneGo) {
  const Canvas canvas = whiteCanvas();
  paints.clear();
  EXPECT_TRUE(canvas.setRedraw(false));
  canvas.invalidate(Rect{0, 0, 10, 10});
  canvas.invalidate(Rect{50, 50, 70, 70});
  canvas.invalidate(Rect{300, 0, 400, 100});  // outside
  canvas.paintNow();
  handleWaitingEvents();
  EXPECT_TRUE(paints.empty());
  EXPECT_FALSE(canvas.setRedraw(true));
  handleWaitingEvents();
  ASSERT_EQ(paints.size(), 1u);
  EXPECT_EQ(paints[0].region, Region(Rect{0, 0, 10, 10}).united(Rect{50, 50, 70, 70}));
  EXPECT_TRUE(canvas.invalidRegion().empty());
}

TEST_F(CanvasTest, WhatIsNotPaintedShowsTheCanvasBelow) {
  whiteCanvas();
  const Canvas strip = Canvas::create(window.content(), {50, 0, 150, 50}, {});
  strip.setSeeThrough();
  strip.setHandlers({.paint = [strip](const PaintRequest&) {
    strip.surface().fillRect(Rect{0, 0, 50, 50}, Brush::solid(Black.withAlpha(128)));
  }});
  strip.show(true);
  for (int i = 0; i < 2; ++i) {  // a second paint does not lie over the first
    strip.invalidate();
    handleWaitingEvents();
    const Image shown = pictureOf(window);
    EXPECT_NEAR(shown.color(60, 10).red, 127, 1);
    EXPECT_EQ(shown.color(110, 10), White);
  }
}

TEST_F(CanvasTest, PaintsInsideTheCallOrBySlices) {
  const Canvas canvas = Canvas::create(window.content(), {0, 0, 200, 100}, {});
  canvas.setPainting(CanvasPaint::WhenAsked);
  int next = 0;
  canvas.setHandlers({.paint = [&, canvas](const PaintRequest& request) {
    if (request.whole) {
      next = 10;
    } else if (++next < 10) {
      canvas.invalidate(request.region);  // missed
    }
  }});
  canvas.show(true);
  handleWaitingEvents();
  EXPECT_EQ(next, 0);
  EXPECT_TRUE(canvas.paintSlice());
  EXPECT_EQ(next, 1);
  canvas.paintNow();
  EXPECT_EQ(next, 10);
  EXPECT_FALSE(canvas.paintSlice());
}

TEST_F(CanvasTest, ResizingKeepsThePictureRoundItsCentre) {
  const Canvas canvas = whiteCanvas();
  canvas.keepPictureOnResize();
  canvas.surface().fillRect(Rect{99, 49, 101, 51}, Brush::solid(Black));
  canvas.setPainting(CanvasPaint::WhenAsked);
  canvas.setPlace({0, 0, 240, 80});
  EXPECT_EQ(canvas.picture().color(119, 39), Black);
  EXPECT_EQ(canvas.picture().color(120, 40), Black);
  EXPECT_EQ(canvas.invalidRegion(), Region(Rect{0, 0, 20, 80}).united(Rect{220, 0, 240, 80}));
}

TEST_F(CanvasTest, ScrollingMovesPixelsAndInvalidatesTheRest) {
  const Canvas canvas = whiteCanvas();
  canvas.setPainting(CanvasPaint::WhenAsked);
  canvas.surface().fillRect(Rect{50, 50, 51, 51}, Brush::solid(Black));
  canvas.scroll(-20, 10);
  EXPECT_EQ(canvas.picture().color(30, 60), Black);
  EXPECT_EQ(canvas.picture().color(50, 50), White);
  EXPECT_EQ(canvas.invalidRegion(), Region(canvas.area()).without(Rect{0, 10, 180, 100}));
}

TEST_F(CanvasTest, ACanvasMayEndInItsOwnHandler) {
  const Canvas bar = Canvas::create(window.content(), {0, 0, 50, 50}, {});
  const Canvas child = Canvas::create(bar, {0, 0, 20, 20}, {});
  int heard = 0;
  bar.setHandlers({.command = [&](const CommandEvent&) {
    ++heard;
    bar.destroy();
    EXPECT_FALSE(bar);
    EXPECT_FALSE(child);
    EXPECT_EQ(bar, Canvas());
    bar.invalidate();
    bar.surface().fillRect(Rect{0, 0, 1, 1}, Brush::solid(Black));
  }});
  bar.post(CommandEvent{1});
  bar.post(CommandEvent{2});
  EXPECT_EQ(heard, 0);
  handleWaitingEvents();
  EXPECT_EQ(heard, 1);
}

TEST_F(CanvasTest, FloatsAndDocksWithWhatStandsOnIt) {
  const Canvas bar = Canvas::create(window.content(), {10, 20, 60, 70}, {});
  const Canvas child = Canvas::create(bar, {0, 0, 20, 20}, {});
  bar.show(true);
  const Point corner = bar.toScreen({0, 0});
  bar.undock(window);
  EXPECT_TRUE(bar.isFloating());
  EXPECT_TRUE(bar.isShown());
  EXPECT_EQ(bar.place(), (Rect{corner.x, corner.y, corner.x + 50, corner.y + 50}));
  EXPECT_EQ(bar.window(), window);
  EXPECT_EQ(child.parent(), bar);
  bar.dock(window.content());
  EXPECT_FALSE(bar.isFloating());
  EXPECT_EQ(bar.parent(), window.content());
}

TEST_F(CanvasTest, ScrollBarsTakeRoomAndTellWhatTheUserDoes) {
  std::vector<ScrollEvent> scrolled;
  const Canvas canvas = Canvas::create(window.content(), {0, 0, 200, 100},
                                       {.scrolled = [&](const ScrollEvent& event) { scrolled.push_back(event); }});
  canvas.show(true);
  canvas.setScrollBar(false, {-100, 100, 40, 2}, 0);
  const int left = 200 - canvas.size().width;
  EXPECT_GT(left, 4);
  EXPECT_TRUE(scrolled.empty());
  player.click(canvas, {200 - left / 2, 98}).run();  // the trough below the thumb
  ASSERT_FALSE(scrolled.empty());
  EXPECT_EQ(scrolled[0], (ScrollEvent{false, 36}));
  player.wheel(canvas, {50, 50}, -1).run();
  EXPECT_EQ(scrolled.back(), (ScrollEvent{false, 42}));
  canvas.hideScrollBar(false);
  EXPECT_EQ(canvas.size(), (Size{200, 100}));
}

TEST_F(CanvasTest, TheCaretBlinksByTheClockAndLeavesNothingBehind) {
  const Canvas canvas = whiteCanvas();
  const Image empty = canvas.picture();
  createCaret(canvas, {1, 12});
  moveCaret({30, 20});
  EXPECT_EQ(canvas.picture(), empty);
  EXPECT_TRUE(showCaret());
  const Image shown = canvas.picture();
  EXPECT_EQ(shown.color(30, 31), Black);
  EXPECT_EQ(shown.color(31, 31), White);
  player.wait(600).then([&] { EXPECT_EQ(canvas.picture(), empty); }).wait(500).run();
  EXPECT_EQ(canvas.picture(), shown);
  hideCaret();
  hideCaret();
  EXPECT_FALSE(showCaret());
  EXPECT_EQ(canvas.picture(), empty);
  EXPECT_TRUE(showCaret());
  moveCaret({80, 20});
  setCaretBlinkTime(0);
  player.wait(5000).run();
  EXPECT_EQ(canvas.picture().color(80, 25), Black);
  Image slanted(3, 2, 1);
  slanted.setBit(0, 1, true);
  slanted.setBit(2, 0, true);
  createCaret(canvas, slanted);
  moveCaret({10, 10});
  showCaret();
  EXPECT_EQ(canvas.picture().color(10, 11), Black);
  EXPECT_EQ(canvas.picture().color(11, 11), White);
  const Image before = canvas.picture();
  canvas.invalidate(Rect{0, 0, 12, 40});  // a paint that takes a part of it away
  canvas.paintNow();
  EXPECT_EQ(canvas.picture(), before);
  destroyCaret();
  EXPECT_EQ(canvas.picture(), empty);
}

TEST_F(CanvasTest, TheCaretIsSeenOnDarkGroundToo) {
  const Canvas canvas = whiteCanvas();
  canvas.surface().fillRect(Rect{0, 0, 60, 60}, Brush::solid({0x40, 0, 0x60}));
  const Image empty = canvas.picture();
  createCaret(canvas, {1, 12});
  moveCaret({30, 20});
  showCaret();
  EXPECT_EQ(canvas.picture().color(30, 25), White);
  moveCaret({80, 20});
  EXPECT_EQ(canvas.picture().color(80, 25), Black);
  destroyCaret();
  EXPECT_EQ(canvas.picture(), empty);
}

TEST_F(CanvasTest, ComposedLettersStandAtTheCaretUntilTheyAreTyped) {
  const Canvas canvas = whiteCanvas();
  canvas.focus();
  createCaret(canvas, {1, 20});
  moveCaret({100, 40});
  showCaret();
  const auto columnsOf = [&](const Image& before) {  // where the canvas looks different
    const Image now = pictureOf(canvas);
    std::pair<int, int> columns{now.width(), 0};
    for (int y = 0; y < now.height(); ++y)
      for (int x = 0; x < now.width(); ++x)
        if (now.color(x, y) != before.color(x, y)) columns = {std::min(columns.first, x), std::max(columns.second, x)};
    return columns;
  };
  setCaretBlinkTime(0);
  const Image before = pictureOf(canvas);
  player.compose("nihao").run();
  const auto [first, last] = columnsOf(before);
  EXPECT_GE(first, 100);
  EXPECT_GT(last, first + 20);
  moveCaret({180, 40});
  player.compose("nihaoma").run();  // no room at its right
  EXPECT_LT(columnsOf(before).first, 170);
  moveCaret({100, 40});
  player.compose("").run();
  EXPECT_EQ(pictureOf(canvas), before);
}

}  // namespace fv
