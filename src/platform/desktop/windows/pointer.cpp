#include "platform/desktop/windows/pointer.h"

#include <QApplication>
#include <QCursor>
#include <QScreen>
#include <QStyleHints>
#include <algorithm>
#include <optional>
#include <utility>

#include "platform/desktop/application.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_pointer.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

struct Pointer {
  std::optional<PointerShape> held;  // over every window
  int count = 0;
  bool overridden = false;
  Point home;  // where it was hidden
  Point last;
  Point movement;
  std::optional<Point> sentTo;  // the next event there was none of the user's
};

Pointer& state() {
  static Pointer pointer;
  return pointer;
}

void applyShape() {
  if (!qApp) return;  // the model is tested without a toolkit
  const bool hidden = state().count < 0;
  const bool needed = hidden || state().held;
  const QCursor cursor = hidden ? QCursor(Qt::BlankCursor) : cursorOf(state().held.value_or(PointerShape::Arrow));
  if (std::exchange(state().overridden, needed)) {
    if (needed)
      QGuiApplication::changeOverrideCursor(cursor);
    else
      QGuiApplication::restoreOverrideCursor();
  } else if (needed) {
    QGuiApplication::setOverrideCursor(cursor);
  }
}

// Away from the edges of the screen, where its way would end. Scripted users have no edges.
void sendToMiddle() {
  const QScreen* screen = QGuiApplication::screenAt(toQt(state().last));
  if (!hasDisplay() || !screen) return;
  state().sentTo = fromQt(screen->geometry().center());
  QCursor::setPos(toQt(*state().sentTo));
}

}  // namespace

void holdPointer(PointerShape shape) {
  state().held = shape;
  applyShape();
}

void releasePointer() {
  state().held.reset();
  applyShape();
}

int hidePointer() {
  if (--state().count == -1) {
    state().home = state().last = pointerPosition();
    state().movement = {};
    sendToMiddle();
    applyShape();
  }
  return state().count;
}

int showPointer() {
  if (++state().count == 0) {
    state().sentTo.reset();
    movePointer(state().home);
    applyShape();
  }
  return state().count;
}

void pointerMoved(Point place) {
  Pointer& pointer = state();
  if (pointer.count >= 0) return;
  if (pointer.sentTo == place) {
    pointer.sentTo.reset();
    pointer.last = place;
    return;
  }
  pointer.movement.x += place.x - pointer.last.x;
  pointer.movement.y += place.y - pointer.last.y;
  pointer.last = place;
  const QScreen* screen = QGuiApplication::screenAt(toQt(place));
  const QRect inner = screen ? screen->geometry().adjusted(200, 200, -200, -200) : QRect();
  if (!pointer.sentTo && !inner.contains(toQt(place))) sendToMiddle();
}

Point takePointerMovement() { return std::exchange(state().movement, {}); }

Point pointerPosition() { return hasDisplay() ? fromQt(QCursor::pos()) : inputGate().pointer; }

void movePointer(Point place) {
  if (qApp) QCursor::setPos(toQt(place));
  if (!hasDisplay()) inputGate().pointer = place;
}

int keyRepeatTime() {
  return hasDisplay() ? 1000 / std::max(1, QGuiApplication::styleHints()->keyboardAutoRepeatRate()) : 31;
}

Canvas canvasUnderPointer() { return canvasOf(QApplication::widgetAt(toQt(pointerPosition()))); }

}  // namespace fv
