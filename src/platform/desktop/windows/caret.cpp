/*
 * Keeps a single caret in static state and paints it with a fill that takes it away when done a
 * second time. The drawn flag therefore has to match what is on the canvas, so changes go through
 * draw, which flips only on a difference. Creating, moving and destroying first undraw the caret
 * with its old values, then change the state and restart the blink timer.
 */
#include "platform/desktop/windows/caret.h"

#include <utility>
#include <vector>

#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/graphics/surface.h"

namespace fv {

namespace {

constexpr int BlinkTimer = 1;

struct Caret {
  Canvas canvas;
  std::vector<Rect> shape;  // seen from its position
  std::optional<Color> color;
  // Kept from drawing until undrawing, because the second fill must use the same color even if the
  // page has changed since.
  Color drawnColor = Black;
  Point position;
  int hidden = 1;  // calls of hideCaret without their showCaret
  int blinkTime = 500;
  bool drawn = false;
};

Caret& caret() {
  static Caret caret;
  return caret;
}

Rect atPosition(const Rect& part) {
  const Point at = caret().position;
  return {at.x + part.left, at.y + part.top, at.x + part.right, at.y + part.bottom};
}

// Letters may lie below it, so most of its pixels decide.
Color standingOut() {
  const Caret& c = caret();
  const CanvasPictures& pictures = CanvasState::of(c.canvas)->pictures;
  const Image& page = pictures.page.pixels;
  int darker = 0;
  for (const Rect& part : c.shape) {
    // Clipped to the page, since a caret partly outside would read pixels that don't exist.
    const Rect at = scaled(atPosition(part), pictures.scale).intersected({0, 0, page.width(), page.height()});
    for (int y = at.top; y < at.bottom; ++y) {
      // Each pixel votes: 6 dark and 4 light ones give 2, so white; a tie gives black.
      for (int x = at.left; x < at.right; ++x) darker += qGray(page.pixels(y)[x]) < 128 ? 1 : -1;
    }
  }
  return darker > 0 ? White : Black;
}

// Draws it or takes it away again.
void flip() {
  Caret& c = caret();
  if (!c.drawn) c.drawnColor = c.color ? *c.color : standingOut();
  Surface& marks = c.canvas.marks();
  const int level = marks.save();
  marks.resetClip(0);
  marks.setMapping({});
  marks.setRule(PenRule::Mark);
  for (const Rect& part : c.shape) marks.fillRect(atPosition(part), Brush::solid(c.drawnColor));
  marks.restore(level);
  c.drawn = !c.drawn;
}

void draw(bool visible) {
  if (caret().drawn != visible && caret().canvas) flip();
}

void restartBlinking() {
  Caret& c = caret();
  stopTimer(&c, BlinkTimer);
  if (c.hidden == 0 && c.canvas && c.blinkTime > 0)
    startTimer(&c, BlinkTimer, c.blinkTime, [] { draw(!caret().drawn); });
}

void remove() {
  // Must come before the reset, which forgets the position, shape and color needed to undraw.
  draw(false);
  const int blinkTime = caret().blinkTime;
  caret() = {};
  caret().blinkTime = blinkTime;
  restartBlinking();
}

void createWith(const Canvas& canvas, std::vector<Rect> shape) {
  remove();
  // An empty shape gets no canvas, so draw and the timer leave it alone.
  caret().canvas = shape.empty() ? Canvas() : canvas;
  caret().shape = std::move(shape);
}

}  // namespace

void createCaret(const Canvas& canvas, Size size, std::optional<Color> color) {
  createWith(canvas, {{0, 0, size.width, size.height}});
  // Set last, because createWith resets the color.
  caret().color = color;
}

void createCaret(const Canvas& canvas, const Image& shape) {
  std::vector<Rect> runs;
  for (int y = 0; y < shape.height(); ++y) {
    for (int x = 0; x < shape.width(); ++x) {
      // A row 0110 gives one run from 1 to 3. The loop's own step then skips pixel 3, already
      // known to be unset.
      const int start = x;
      while (x < shape.width() && shape.bit(x, y)) ++x;
      if (x > start) runs.push_back({start, y, x, y + 1});
    }
  }
  createWith(canvas, std::move(runs));
}

void destroyCaret() {
  remove();
  tellInputMethod();
}

Canvas caretOwner() { return caret().canvas; }

void moveCaret(Point topLeft) {
  if (topLeft == caret().position) return;
  const bool shown = caret().hidden == 0;
  draw(false);
  caret().position = topLeft;
  draw(shown);
  restartBlinking();
  if (shown) tellInputMethod();
}

Point caretPosition() { return caret().position; }

Rect caretArea() {
  Region all;
  for (const Rect& part : caret().shape) all = all.united(part);
  return all.moved(caret().position.x, caret().position.y).bounds();
}

bool showCaret() {
  // Stops at 0, so surplus showings don't make up for later hidings.
  if (caret().hidden > 0) --caret().hidden;
  draw(caret().hidden == 0);
  restartBlinking();
  if (caret().hidden == 0) tellInputMethod();
  return caret().hidden == 0 && caret().canvas;
}

bool hideCaret() {
  ++caret().hidden;
  draw(false);
  restartBlinking();
  return false;
}

void setCaretBlinkTime(int milliseconds) {
  caret().blinkTime = milliseconds;
  // Drawn before the timer is restarted, so a caret that stops blinking stays visible.
  draw(caret().hidden == 0);
  restartBlinking();
}

}  // namespace fv
