#include "platform/testing/dialog_user.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QTabBar>

#include "platform/desktop/dialogs/qt_dialog.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

std::shared_ptr<ControlState> usable(const Dialog& dialog, int id) {
  const auto state = DialogState::of(dialog);
  const auto control = state ? state->find(id) : nullptr;
  return control && control->widget && control->widget->isVisible() && control->widget->isEnabled() ? control : nullptr;
}

void sendMouse(QWidget* widget, QPoint at, QEvent::Type type) {
  const auto buttons = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
  QMouseEvent event(type, at, widget->mapToGlobal(at), Qt::LeftButton, buttons, Qt::NoModifier);
  QApplication::sendEvent(widget, &event);
}

// The widget may be gone after any of these.
void click(QWidget* target, QPoint at) {
  const QPointer<QWidget> widget = target;
  sendMouse(widget, at, QEvent::MouseButtonPress);
  if (widget) sendMouse(widget, at, QEvent::MouseButtonRelease);
}

void sendKey(QWidget* target, int key, const QString& text = {}) {
  const QPointer<QWidget> widget = target;
  QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
  QApplication::sendEvent(widget, &press);
  if (!widget) return;
  QKeyEvent release(QEvent::KeyRelease, key, Qt::NoModifier, text);
  QApplication::sendEvent(widget, &release);
}

void sendKeyTo(const Dialog& dialog, int key) {
  const auto state = DialogState::of(dialog);
  if (!state) return;
  QWidget* window = state->widget->window();
  sendKey(window->focusWidget() ? window->focusWidget() : window, key);
}

std::string nameOf(const ControlState& control) {
  return std::to_string(control.id) + " \"" + control.about.text + "\"";
}

bool isCut(const ControlState& control) {
  QWidget& widget = *control.widget;
  if (const auto* label = qobject_cast<const QLabel*>(&widget)) {
    if (label->text().isEmpty()) return false;
    const int flags = (label->buddy() ? Qt::TextShowMnemonic : 0) | (label->wordWrap() ? Qt::TextWordWrap : 0);
    const QRect needed = label->fontMetrics().boundingRect(0, 0, label->width(), 10'000, flags, label->text());
    return needed.width() > label->width() || needed.height() > label->height();
  }
  if (qobject_cast<const QAbstractButton*>(&widget) && !widget.property("sign").toBool())
    return widget.sizeHint().width() > widget.width() + 3;
  return widget.width() < 8 && !control.about.bare;
}

}  // namespace

Dialog activeDialog() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    const auto* frame = dynamic_cast<const DialogFrame*>(window);
    if (frame && frame->isVisible() && frame->holds) return Dialog(frame->holds);
  }
  return {};
}

bool clickItem(const Dialog& dialog, int id) {
  const auto control = usable(dialog, id);
  if (!control) return false;
  QWidget* widget = control->widget;
  if (widget->focusPolicy() & Qt::ClickFocus) widget->setFocus(Qt::MouseFocusReason);
  click(widget, {std::min(10, widget->width() / 2), widget->height() / 2});
  return true;
}

bool doubleClickEntry(const Dialog& dialog, int id, int entry) {
  const auto control = usable(dialog, id);
  auto* list = control ? qobject_cast<QListView*>(control->widget.data()) : nullptr;
  if (!list || !chooseEntry(dialog, id, entry)) return false;
  const QPoint at = list->visualRect(list->model()->index(entry, 0)).center();
  sendMouse(list->viewport(), at, QEvent::MouseButtonDblClick);
  return true;
}

bool typeInto(const Dialog& dialog, int id, std::string_view text) {
  const auto control = usable(dialog, id);
  if (!control) return false;
  control->widget->setFocus(Qt::MouseFocusReason);
  control->handle().selectText();
  QWidget* field = control->line() ? control->line() : control->widget.data();
  if (text.empty()) sendKey(field, Qt::Key_Delete);
  for (const QChar c : toQt(text)) sendKey(field, 0, c);
  return true;
}

bool chooseEntry(const Dialog& dialog, int id, int entry) {
  const auto control = usable(dialog, id);
  if (!control || entry < 0 || entry >= control->handle().count()) return false;
  control->widget->setFocus(Qt::MouseFocusReason);
  if (auto* list = qobject_cast<QListView*>(control->widget.data())) {
    const QModelIndex index = list->model()->index(entry, 0);
    list->scrollTo(index);
    click(list->viewport(), list->visualRect(index).center());
    return true;
  }
  control->handle().select(entry);
  control->report(Chosen);
  return true;
}

bool pressArrow(const Dialog& dialog, int id, int steps) {
  const auto control = usable(dialog, id);
  auto* field = control ? qobject_cast<QAbstractSpinBox*>(control->widget.data()) : nullptr;
  if (!field) return false;
  field->setFocus(Qt::MouseFocusReason);
  for (int i = std::abs(steps); i > 0; --i) sendKey(field, steps > 0 ? Qt::Key_Up : Qt::Key_Down);
  return true;
}

void pressEnter(const Dialog& dialog) { sendKeyTo(dialog, Qt::Key_Return); }
void pressEscape(const Dialog& dialog) { sendKeyTo(dialog, Qt::Key_Escape); }

std::vector<std::string> layoutFaults(const Dialog& dialog) {
  std::vector<std::string> faults;
  const auto state = DialogState::of(dialog);
  if (!state) return {"the dialog is gone"};
  std::vector<const ControlState*> placed;
  for (const auto& control : state->built.controls) {
    if (!control->widget || !control->widget->isVisible() || control->widget->geometry().isEmpty()) continue;
    const QRect place = control->widget->geometry();
    if (isCut(*control)) faults.push_back(nameOf(*control) + " is cut off");
    if (!state->widget->rect().contains(place)) faults.push_back(nameOf(*control) + " stands beyond the window");
    if (control->about.kind == ControlKind::Panel) continue;
    for (const ControlState* other : placed)
      if (place.intersects(other->widget->geometry()))
        faults.push_back(nameOf(*control) + " lies over " + nameOf(*other));
    placed.push_back(control.get());
  }
  return faults;
}

}  // namespace fv
