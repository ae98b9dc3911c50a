/*
 * Holds the state behind a control's handle, which deletes the widget when it goes. Notifications
 * pass through report(), which drops them while the control is quiet or has no host. Arrow steps
 * are offered to the host first and change the text here only if it declines. line() and entries()
 * find the field and the model inside different widgets, so callers needn't know how each is
 * built.
 */
#include <algorithm>

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QStandardItemModel>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

// The number in the text, one step further for each arrow; nothing else in the text changes.
static QString stepNumber(const QString& text, int steps) {
  // "Width 2,50 cm" and one step: the number is "2,50" with 2 decimals, 2.5 becomes 3.5, and the
  // result is "Width 3,50 cm". The result doesn't go below 0.
  const auto isPart = [](QChar c) { return c.isDigit() || c == u'.' || c == u','; };
  qsizetype first = 0;
  while (first < text.size() && !text[first].isDigit()) ++first;
  qsizetype end = first;
  while (end < text.size() && isPart(text[end])) ++end;
  // Without a digit there is nothing to count: letters stay, and an empty field becomes "1" on a
  // step up and "0" on a step down.
  if (first == end) return text.isEmpty() ? QString::number(std::max(0, steps)) : text;
  QString number = text.sliced(first, end - first);
  const bool comma = number.contains(u',');
  const qsizetype point = number.indexOf(comma ? u',' : u'.');
  const int decimals = point < 0 ? 0 : int(number.size() - point - 1);
  const double value = number.replace(u',', u'.').toDouble();
  QString next = QString::number(std::max(0.0, value + steps), 'f', decimals);
  if (comma) next.replace(u'.', u',');
  return text.first(first) + next + text.sliced(end);
}

ControlState::~ControlState() { delete widget.data(); }

void ControlState::setId(int number) {
  // Keeps the low 16 bits: -1 becomes 65535.
  id = number & 0xFFFF;
  if (!widget) return;
  setControlNumber(*widget, id);
  for (QWidget* part : widget->findChildren<QWidget*>()) setControlNumber(*part, id);
}

void ControlState::report(int notification) {
  if (quiet || !host) return;
  // The handler may drop the last owner of this control; self keeps it alive until the call
  // returns.
  const auto self = shared_from_this();
  host->notified(*this, notification);
}

void ControlState::step(int steps) {
  if (!host) return;
  const auto self = shared_from_this();
  // A step of 0 goes to the host but never changes the text.
  if (host->stepped(*this, steps) || steps == 0) return;
  if (QLineEdit* field = line()) {
    field->setText(stepper ? toQt(stepper(fromQt(field->text()), steps)) : stepNumber(field->text(), steps));
    field->selectAll();
  }
}

QLineEdit* ControlState::line() const {
  if (auto* edit = qobject_cast<QLineEdit*>(widget.data())) return edit;
  if (auto* combo = qobject_cast<QComboBox*>(widget.data())) return combo->lineEdit();
  // A field with arrows keeps its line field as a child. One of several lines has none and gives
  // null.
  return about.kind == ControlKind::Edit && widget ? widget->findChild<QLineEdit*>() : nullptr;
}

QStandardItemModel* ControlState::entries() const {
  if (auto* combo = qobject_cast<QComboBox*>(widget.data())) return qobject_cast<QStandardItemModel*>(combo->model());
  if (auto* list = qobject_cast<QListView*>(widget.data())) return qobject_cast<QStandardItemModel*>(list->model());
  return nullptr;
}

static QString withoutLetterMarks(QString text) {
  // "&File" becomes "File" and "A && B" becomes "A & B", since the search goes on behind the
  // character that took the removed one's place.
  for (qsizetype i = text.indexOf(u'&'); i >= 0; i = text.indexOf(u'&', i + 1)) text.remove(i, 1);
  return text;
}

// A label speaks for the control behind it, whose letter it underlines and which screen readers call by it. Without one
// there is no letter to underline, and what the program writes, such as the name of a file, stands as it is.
void showLabelText(ControlState& control) {
  auto* label = qobject_cast<QLabel*>(control.widget.data());
  if (!label) return;
  QString text = toQt(control.text);
  if (label->buddy() && !text.isEmpty()) label->buddy()->setAccessibleName(withoutLetterMarks(text));
  if (!label->buddy()) {
    const bool fixed = control.text == control.about.text;
    // The text from the description loses its marks. In a text written later only a doubled mark
    // shrinks to one, so "a&b.txt" stays whole.
    for (qsizetype i = text.indexOf(u'&'); i >= 0; i = text.indexOf(u'&', i + 1))
      if (fixed || (i + 1 < text.size() && text[i + 1] == u'&')) text.remove(i, 1);
  }
  // Set before the text, so that a "<" in it is not taken for markup.
  label->setTextFormat(Qt::PlainText);
  label->setText(text);
}

}  // namespace fv
