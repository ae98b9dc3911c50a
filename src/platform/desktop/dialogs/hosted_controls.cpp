/*
 * Puts single controls on a canvas and passes what happens to them to a listener. Creating one
 * makes a record that ties the control's state to its listener, an event filter that sees input
 * before the widget does, and, for the first control, a keeper object among the canvas's children.
 * The keeper's list owns the records, and searching by canvas or number goes through it.
 * Destroying a control first cuts its tie to the listener and then lets the record go from the
 * event loop.
 */
#include "platform/desktop/dialogs/hosted_controls.h"

#include <QContextMenuEvent>
#include <QLineEdit>
#include <QListView>
#include <QMouseEvent>
#include <algorithm>
#include <optional>
#include <utility>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// Is the host that the control reports to, and passes the reports on with a handle in place of the
// state. It holds the listener by reference, and shares the state with whoever else has it.
struct Hosted : ControlHost {
  explicit Hosted(HostedListener& hears) : listener(hears) {}

  HostedListener& listener;
  std::shared_ptr<ControlState> control;

  void notified(ControlState& c, int notification) override { listener.command(c.handle(), notification); }
  bool stepped(ControlState& c, int steps) override { return listener.step(c.handle(), steps); }
  void scrolled(ControlState& c, ScrollStep step, int position) override {
    listener.scroll(c.handle(), step, position);
  }
  void paintArea(ControlState& c, Surface& surface) override { listener.paint(c.handle(), surface); }
  void shownChanged(ControlState& c) override { c.widget->setVisible(c.shown); }
};

// What happens to the control or to a part of it, before it knows.
class InputWatch : public QObject {
 public:
  // As a child of the widget it goes when the widget goes. The parts are watched too, since the
  // field inside a composite control gets its mouse and key events itself; parts added later
  // aren't covered.
  explicit InputWatch(Hosted& hosted) : QObject(hosted.control->widget), hosted_(hosted) {
    QWidget* widget = hosted.control->widget;
    widget->installEventFilter(this);
    for (QWidget* part : widget->findChildren<QWidget*>()) part->installEventFilter(this);
  }

  bool eventFilter(QObject* part, QEvent* event) override {
    const Control control = hosted_.control->handle();
    // Destroying a control clears its host, so events that still arrive go to the widget and not
    // to the listener.
    if (!hosted_.control->host) return false;
    switch (event->type()) {
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
        // One Qt event can give several inputs; the first key among them goes to the listener,
        // whose answer decides whether the widget sees the key.
        for (const Event& input : translated(*event))
          if (const auto* key = std::get_if<KeyEvent>(&input)) return hosted_.listener.key(control, *key);
        return false;
      case QEvent::HoverMove:
        if (part == widget() && hosted_.control->about.pictureDrags) {
          const int x = int(static_cast<QHoverEvent*>(event)->position().x());
          widget()->setCursor(x < fieldPadding(widget()) ? Qt::SizeHorCursor : Qt::ArrowCursor);
        }
        return false;
      case QEvent::MouseMove:
        return pullsPicture(*static_cast<QMouseEvent*>(event));
      case QEvent::MouseButtonPress:
        notePress(*static_cast<QMouseEvent*>(event));
        hosted_.listener.pressed(control);
        if (control && hosted_.control->line()) control.focus();
        return false;
      // What is typed after the first click replaces the value, its unit too; the next click sets the caret. A floating
      // bar gets the focus only after the click.
      case QEvent::FocusOut:
        isEntered_ = false;
        return false;
      case QEvent::MouseButtonRelease:
        if (auto* line = qobject_cast<QLineEdit*>(part)) {
          // The first release after the focus was lost selects everything, unless dragging has
          // already selected a part. The flag is then set, so the next release leaves the caret
          // where the click put it.
          if (!std::exchange(isEntered_, true) && !line->hasSelectedText()) line->selectAll();
        }
        return false;
      case QEvent::MouseButtonDblClick:
        if (auto* line = qobject_cast<QLineEdit*>(part)) {  // it selects a word first, and waits for a third click
          // Queued, so that it runs after the field has handled the double click and replaces the
          // selected word.
          QMetaObject::invokeMethod(line, &QLineEdit::selectAll, Qt::QueuedConnection);
        }
        return false;
      case QEvent::ContextMenu:
        return hosted_.listener.contextMenu(control, fromQt(static_cast<QContextMenuEvent*>(event)->globalPos()));
      default:
        return false;
    }
  }

 private:
  QWidget* widget() const { return hosted_.control->widget; }

  void notePress(const QMouseEvent& event) {
    const QPoint press = event.globalPosition().toPoint();
    // Goes through screen coordinates because the press may have come to an inner part, whose own
    // x begins elsewhere.
    const bool onPicture = widget()->mapFromGlobal(press).x() < fieldPadding(widget());
    pullFrom_.reset();
    if (hosted_.control->about.pictureDrags && onPicture && event.button() == Qt::LeftButton) pullFrom_ = press;
  }
  // A click is for the field.
  bool pullsPicture(const QMouseEvent& event) {
    static constexpr int DeadZone = 3;  // pixels
    if (!pullFrom_ || !(event.buttons() & Qt::LeftButton)) return false;
    // Smaller moves are swallowed, so the field doesn't start selecting text. Two pixels across
    // and one down add up to 3 and begin the drag.
    if ((event.globalPosition().toPoint() - *pullFrom_).manhattanLength() < DeadZone) return true;
    // Cleared before the call, so one press starts one drag, even if the listener handles further
    // events meanwhile.
    pullFrom_.reset();
    hosted_.listener.pictureDragged(hosted_.control->handle());
    return true;
  }

  Hosted& hosted_;
  bool isEntered_ = false;
  std::optional<QPoint> pullFrom_;  // on the screen
};

// Keeps the controls of a canvas for as long as it is there.
class Keeper : public QObject {
 public:
  using QObject::QObject;
  std::vector<std::shared_ptr<Hosted>> all;
};

// The keeper has no meta-object of its own, hence the dynamic cast and not Qt's. Null without a
// canvas or before its first control.
Keeper* keeperOf(QWidget* canvas) {
  if (canvas)
    for (QObject* child : canvas->children())
      if (auto* keeper = dynamic_cast<Keeper*>(child)) return keeper;
  return nullptr;
}

}  // namespace

Control createHosted(const Canvas& canvas, const ControlDescription& description, HostedListener& listener) {
  QWidget* parent = widgetOf(canvas);
  if (!parent) return {};
  Keeper* keeper = keeperOf(parent);
  if (!keeper) keeper = new Keeper(parent);
  const auto hosted = std::make_shared<Hosted>(listener);
  ControlDescription hidden = description;
  hidden.hidden = true;
  // The host is handed over while the control is being made, so the record has to exist first; its
  // pointer to the state is filled in on return.
  hosted->control = makeControl(hidden, parent, *hosted);
  QWidget* widget = hosted->control->widget;
  if (!widget) return {};
  widget->hide();
  setBarControl(*widget, toQt(description.picture));
  if (description.kind == ControlKind::Tabs) setTrackTabs(*widget);
  new InputWatch(*hosted);
  keeper->all.push_back(hosted);
  return hosted->control->handle();
}

void placeHosted(const Control& control, const Rect& place) {
  const auto state = ControlState::of(control);
  if (state && state->widget) state->widget->setGeometry(toQt(place));
}

void destroyHosted(const Control& control) {
  const auto state = ControlState::of(control);
  Keeper* keeper = state && state->widget ? keeperOf(state->widget->parentWidget()) : nullptr;
  if (!keeper) return;
  const auto found = std::ranges::find(keeper->all, state, &Hosted::control);
  if (found == keeper->all.end()) return;
  state->host = nullptr;
  state->widget->hide();
  // Its own command may still be running.
  post([gone = *found] {});
  keeper->all.erase(found);
}

// Returns handles in a list of their own, so a caller can destroy controls while going through it.
std::vector<Control> hostedControls(const Canvas& canvas) {
  std::vector<Control> controls;
  if (const Keeper* keeper = keeperOf(widgetOf(canvas)))
    for (const auto& hosted : keeper->all) controls.push_back(hosted->control->handle());
  return controls;
}

Control hostedControl(const Canvas& canvas, int id) {
  for (const Control& control : hostedControls(canvas))
    if (control.id() == (id & 0xFFFF)) return control;
  return {};
}

}  // namespace fv
