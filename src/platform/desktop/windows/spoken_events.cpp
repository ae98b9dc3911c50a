// What screen readers are told by the toolkit, put right where it would lead them astray.
#include <QAccessible>
#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QTimer>
#include <QWindow>

#include "platform/desktop/windows/qt_canvas.h"

namespace fv {
namespace {

constexpr const char* ToldFocus = "toldFocus";  // the object that was told last

// The menu bar gives the focus back to the window behind it each time that another of its menus opens, which would be
// read out in place of the menu.
bool isBehindMenu(const QObject* object) {
  const QWidget* open = QApplication::activePopupWidget();
  return qobject_cast<const QMenu*>(open) && object && object->isWidgetType() && !qobject_cast<const QMenu*>(object) &&
         !qobject_cast<const QMenuBar*>(object);
}

void passOn(QAccessibleEvent* event);

void tellReaders(QAccessibleEvent* event) {
  QAccessible::installUpdateHandler(nullptr);
  QAccessible::updateAccessibility(event);
  QAccessible::installUpdateHandler(passOn);
}

// A field of several lines sets its caret before it tells that it has the focus. Readers would go there without a word.
bool movesEarly(const QAccessibleEvent& event) {
  return event.type() == QAccessible::TextCaretMoved && qobject_cast<const QPlainTextEdit*>(event.object()) &&
         qApp->property(ToldFocus).value<quintptr>() != quintptr(event.object());
}

// The toolkit hands on what the program tells as well as what its widgets do.
void passOn(QAccessibleEvent* event) {
  if (event->type() == QAccessible::TableModelChanged) return;  // a second telling would shift the entries again
  if (movesEarly(*event)) return;
  if (event->type() != QAccessible::Focus) return tellReaders(event);
  if (isBehindMenu(event->object())) return;
  qApp->setProperty(ToldFocus, quintptr(event->object()));
  const auto* canvas = dynamic_cast<CanvasWidget*>(event->object());
  if (!canvas || !canvas->state->focusedPart) return tellReaders(event);
  QAccessibleEvent ofPart(accessOfPart(*canvas->state, *canvas->state->focusedPart), QAccessible::Focus);
  tellReaders(&ofPart);
}

// Readers turn to a window that becomes active and wait for its focus, which may have been told before.
void tellFocusAgain() {
  QWidget* focus = QApplication::focusWidget();
  if (!focus || !QAccessible::isActive() || QApplication::activePopupWidget()) return;
  QAccessibleEvent event(focus, QAccessible::Focus);
  passOn(&event);
}

}  // namespace

void installSpokenEvents() {
  QAccessible::installUpdateHandler(passOn);
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp, [](const QWindow* window) {
    if (window) QTimer::singleShot(0, qApp, tellFocusAgain);
  });
}

}  // namespace fv
