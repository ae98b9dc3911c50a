/*
 * Stands between the toolkit and the widgets and decides whether input is handled now or waits in
 * a queue. eventFilter queues what arrives during a look or behind other waiting input; the rest
 * goes to remember, which keeps keys, buttons and pointer current, and then to offer, which asks
 * the filter and the canvas. Waiting input leaves through deliverNext, which sends it through
 * eventFilter again, or through the take methods, which hand it straight to a caller. Numbers
 * given on arrival keep input taken out of order from spoiling the remembered state.
 */
#include <QAbstractEventDispatcher>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QInputEvent>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPlainTextEdit>
#include <QTextEdit>
#include <QWindow>

#include "platform/qt_canvas.h"
#include "platform/qt_event_loop.h"
#include "platform/qt_pointer.h"
#include "platform/qt_values.h"

namespace fv {

namespace {

bool isMouse(QEvent::Type type) {
  return type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick ||
         type == QEvent::MouseButtonRelease || type == QEvent::MouseMove;
}

bool isKey(QEvent::Type type) {
  return type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::InputMethod;
}

bool isInput(QEvent::Type type) { return isMouse(type) || isKey(type) || type == QEvent::Wheel; }

std::uint64_t timeOf(const QEvent& event) {
  return event.isInputEvent() ? static_cast<const QInputEvent&>(event).timestamp() : 0;
}

bool takesText(const QWidget& widget) {
  if (const auto* combo = qobject_cast<const QComboBox*>(&widget)) return combo->isEditable();
  return qobject_cast<const QLineEdit*>(&widget) || qobject_cast<const QTextEdit*>(&widget) ||
         qobject_cast<const QPlainTextEdit*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget);
}

// A dialog that was opened since the input came keeps it from the windows behind.
bool isBlocked(const QWidget& widget) {
  // A window that belongs to the modal one, also as a transient child, still gets input, and so
  // does a popup.
  QWindow* modal = QGuiApplication::modalWindow();
  QWindow* own = widget.window()->windowHandle();
  return modal && own && own != modal && !modal->isAncestorOf(own, QWindow::IncludeTransients) &&
         widget.window()->windowType() != Qt::Popup;
}

// Input that waited meanwhile goes where it would go now: keys to the focus, the mouse to whoever has captured it.
void redirect(InputGate::Waiting& input) {
  if (!input.widget) return;
  if (isKey(input.event->type())) {
    // An open menu or list takes them without taking the focus.
    QWidget* popup = QApplication::activePopupWidget();
    // If nothing has the focus, the input keeps the widget it came for.
    QWidget* focus = popup ? popup->focusWidget() : QApplication::focusWidget();
    if (focus || popup) input.widget = focus ? focus : popup;
    return;
  }
  QWidget* grabber = QWidget::mouseGrabber();
  if (!isMouse(input.event->type()) || !grabber || grabber == input.widget) return;
  const auto& old = static_cast<const QMouseEvent&>(*input.event);
  // The position inside the widget has to be worked out anew for the grabber. The time is carried
  // over because eventFilter knows an event by its type and time.
  auto event = std::make_unique<QMouseEvent>(old.type(), grabber->mapFromGlobal(old.globalPosition()),
                                             old.globalPosition(), old.button(), old.buttons(), old.modifiers());
  event->setTimestamp(old.timestamp());
  input.widget = grabber;
  input.event = std::move(event);
}

}  // namespace

bool InputGate::eventFilter(QObject* receiver, QEvent* event) {
  // Input reaches the toolkit's window objects before the widgets; only the widgets count here, so
  // it isn't handled twice.
  if (!isInput(event->type()) || !receiver->isWidgetType()) return false;
  QWidget& widget = *static_cast<QWidget*>(receiver);
  const Stamp stamp{event->type(), timeOf(*event)};
  // The toolkit offers what a widget refuses to the one around it.
  const bool handedOn = stamp == seen_ && seenBy_ && widget.isAncestorOf(seenBy_);
  std::uint64_t number = ++count_;
  // Sent by deliverNext: it keeps its first number and must not queue again, though others may
  // still wait.
  if (event == itsTurn_) {
    itsTurn_ = nullptr;
    number = itsNumber_;
  } else if (!handedOn && (looking_ > 0 || !waiting.empty())) {
    // A copy, since the toolkit's event doesn't outlast this call. Input also waits when no look
    // is going on but the queue isn't empty, or it would overtake what came earlier.
    waiting.push_back({&widget, std::unique_ptr<QEvent>(event->clone()), number});
    event->accept();
    wakeEventLoop();
    return true;
  }
  // Before the offer, so that whoever handles the event already finds the new state.
  remember(*event, number);
  // Handling the event may destroy the widget; the guard is then null, and no later event counts
  // as handed on from it.
  const QPointer<QWidget> guard(&widget);
  const bool used = offer(widget, *event, handedOn);
  seen_ = stamp;
  seenBy_ = guard;
  return used;
}

bool InputGate::offer(QWidget& widget, QEvent& event, bool handedOn) {
  const Canvas canvas = canvasOf(&widget);
  // Held for the whole call, so the state outlives a handler that closes its canvas.
  const std::shared_ptr<CanvasState> own = canvasStateOf(&widget);
  const EventTarget target{canvas, own ? 0 : controlNumber(widget), !own && takesText(widget),
                           QApplication::activeModalWidget() != nullptr};
  // Read and cleared at once, so it holds for this event alone. It is set when takeKeys has
  // already given away the key but not its character.
  const bool characterOnly = std::exchange(keyTaken_, false);
  bool used = false;
  for (const Event& part : translated(event)) {
    const bool isCharacter = std::holds_alternative<CharacterEvent>(part);
    // A character is dropped once an earlier part was used: a shortcut that takes the key types
    // nothing.
    if (isCharacter ? used : characterOnly) continue;
    // The filter comes first, and what it uses the canvas doesn't hear. Handed-on input skips the
    // filter, which was asked at the inner widget.
    const bool usedNow = (!handedOn && filter && filter(part, target)) || (own && own->hear(part) != 0);
    used = used || usedNow;
  }
  if (!own) {
    if (used) event.accept();
    return used;
  }
  // A canvas handles its input alone, hence the true below; accepting only decides whether the
  // toolkit goes on to the parent. Unused keys and wheel turns may go there, the mouse may not.
  event.setAccepted(used || isMouse(event.type()) || event.type() == QEvent::InputMethod);
  return true;
}

// Events that are taken out of their order never bring an older state back.
void InputGate::remember(const QEvent& event, std::uint64_t number) {
  // If input 7 was taken ahead of 5, then 5 changes nothing here when its turn comes.
  if (number < latest_) return;
  latest_ = number;
  for (const Event& part : translated(event)) {
    if (const auto* key = std::get_if<KeyEvent>(&part)) {
      modifiers = key->modifiers;
      if (key->down)
        keysDown.insert(key->key);
      else
        keysDown.erase(key->key);
    } else if (const auto* mouse = std::get_if<MouseEvent>(&part)) {
      modifiers = mouse->modifiers;
      buttonsDown = mouse->held;
      // The cast relies on translated making a MouseEvent only from a QMouseEvent.
      pointer = fromQt(static_cast<const QMouseEvent&>(event).globalPosition().toPoint());
      pointerMoved(pointer);
    }
  }
}

void InputGate::forgetKeys() {
  keysDown.clear();
  modifiers = {};
}

// The counters stay, so new input still ranks above anything remembered before.
void InputGate::reset() {
  waiting.clear();
  filter = nullptr;
  forgetKeys();
  buttonsDown = 0;
}

void InputGate::look() {
  if (!QCoreApplication::instance()) return;
  const LookScope scope(*this);
  // Input that arrives in here meets eventFilter, which queues it while looking_ is above 0.
  QAbstractEventDispatcher::instance()->processEvents(QEventLoop::ExcludeSocketNotifiers);
}

bool InputGate::deliverNext() {
  if (waiting.empty()) return false;
  // Out of the queue before it is sent, as its handlers may change the queue themselves.
  Waiting next = std::move(waiting.front());
  waiting.pop_front();
  redirect(next);
  // Dropped, but still true: false only means that nothing was waiting.
  if (!next.widget || isBlocked(*next.widget)) return true;
  itsTurn_ = next.event.get();
  itsNumber_ = next.number;
  keyTaken_ = next.keyTaken;
  QCoreApplication::sendEvent(next.widget, next.event.get());
  return true;
}

// Takes the whole event for the first part that is wanted; its other parts go with it. A
// redirection stays in the queue even if nothing is taken.
std::optional<Event> InputGate::take(List::iterator input, const Canvas& canvas, const Question& wanted) {
  redirect(*input);
  if (canvasOf(input->widget) != canvas) return std::nullopt;
  for (const Event& part : translated(*input->event)) {
    if (!wanted(part)) continue;
    remember(*input->event, input->number);
    waiting.erase(input);
    return part;
  }
  return std::nullopt;
}

std::optional<Event> InputGate::take(const Canvas& canvas, const Question& wanted) {
  for (auto input = waiting.begin(); input != waiting.end(); ++input)
    if (std::optional<Event> event = take(input, canvas, wanted)) return event;
  return std::nullopt;
}

std::optional<Event> InputGate::takeFirst(const Canvas& canvas, const Question& wanted) {
  return waiting.empty() ? std::nullopt : take(waiting.begin(), canvas, wanted);
}

void InputGate::takeKeys(const Canvas& canvas, const Question& take) {
  for (auto input = waiting.begin(); input != waiting.end();) {
    redirect(*input);
    if (!isKey(input->event->type()) || canvasOf(input->widget) != canvas) {
      ++input;
      continue;
    }
    for (const Event& part : translated(*input->event)) {
      const bool isKeyItself = std::holds_alternative<KeyEvent>(part);
      if (isKeyItself && input->keyTaken) continue;
      // A refusal ends the whole run and leaves the event waiting. If its key was accepted and its
      // character refused, keyTaken makes sure that only the character is offered later, here or
      // through deliverNext.
      if (!take(part)) return;
      input->keyTaken = input->keyTaken || isKeyItself;
    }
    remember(*input->event, input->number);
    input = waiting.erase(input);
  }
}

}  // namespace fv
