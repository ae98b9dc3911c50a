#include "platform/desktop/dialogs/control.h"

#include <QAbstractButton>
#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QScrollBar>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

int Control::id() const {
  const auto c = state_.lock();
  return c ? c->id : 0;
}

void Control::setId(int id) const {
  if (const auto c = state_.lock()) c->setId(id);
}

ControlKind Control::kind() const {
  const auto c = state_.lock();
  return c ? c->about.kind : ControlKind::None;
}

bool Control::ownerDrawn() const {
  const auto c = state_.lock();
  return c && c->about.ownerDrawn;
}

std::string Control::text() const {
  const auto c = state_.lock();
  if (!c) return {};
  if (const auto* line = c->line()) return fromQt(line->text());
  if (const auto* edit = widgetAs<QPlainTextEdit>(c)) return fromQt(edit->toPlainText());
  if (const auto* button = widgetAs<QAbstractButton>(c)) return fromQt(button->text());
  if (const auto* combo = widgetAs<QComboBox>(c)) return fromQt(combo->currentText());
  return c->text;
}

void Control::setText(std::string_view text) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* combo = widgetAs<QComboBox>(c)) {
    const Quiet quiet(*c);
    if (combo->isEditable())
      combo->setEditText(toQt(text));
    else
      combo->setCurrentIndex(find(text));
  } else if (auto* line = c->line()) {
    line->setText(toQt(text));
  } else if (auto* edit = widgetAs<QPlainTextEdit>(c)) {
    const Quiet quiet(*c);
    edit->setPlainText(toQt(text));
  } else if (auto* button = widgetAs<QAbstractButton>(c)) {
    if (button->text() == toQt(text)) return;
    button->setText(toQt(text));
    c->host->sizeChanged();
  } else if (c->text != text) {
    c->text = text;
    showLabelText(*c);
    if (c->widget) c->host->sizeChanged();
  }
}

bool Control::isEnabled() const {
  const auto c = state_.lock();
  return c && c->widget && c->widget->isEnabledTo(c->widget->window());
}

void Control::enable(bool enabled) const {
  const auto c = state_.lock();
  if (c && c->widget) c->widget->setEnabled(enabled);
}

bool Control::isVisible() const {
  const auto c = state_.lock();
  return c && c->widget && c->shown;
}

void Control::show(bool visible) const {
  const auto c = state_.lock();
  if (!c || !c->widget || c->shown == visible) return;
  c->shown = visible;
  c->host->shownChanged(*c);
}

bool Control::hasFocus() const {
  const auto c = state_.lock();
  const QWidget* focus = QApplication::focusWidget();
  return c && c->widget && focus && (focus == c->widget || c->widget->isAncestorOf(focus));
}

void Control::focus() const {
  const auto c = state_.lock();
  if (!c || !c->widget) return;
  // The window of a bar that floats never takes the keyboard by itself.
  if (canvasStateOf(c->widget->window()))
    giveFocus(*c->widget);
  else
    c->widget->setFocus(Qt::OtherFocusReason);
}

Rect Control::rect() const {
  const auto c = state_.lock();
  return c && c->widget ? fromQt(c->widget->geometry()) : Rect{};
}

void Control::repaint() const {
  const auto c = state_.lock();
  if (!c || !c->widget) return;
  c->widget->update();
  if (const auto* list = widgetAs<QListView>(c)) list->viewport()->update();
}

void Control::setName(std::string_view name, std::string_view description) const {
  const auto c = state_.lock();
  if (!c || !c->widget) return;
  c->widget->setAccessibleName(toQt(name));
  c->description = toQt(description);
  if (c->widget->hasFocus())
    describeFocused(*c);
  else
    c->widget->setAccessibleDescription(c->description);
  auto* combo = widgetAs<QComboBox>(c);
  if (!combo) return;
  if (combo->lineEdit()) combo->lineEdit()->setAccessibleName(toQt(name));
  // On this desktop a combo is called after its value; readers learn from its label what it is for.
  auto* label = new QLabel(toQt(name), combo->parentWidget());
  label->hide();
  label->setBuddy(combo);
  QObject::connect(combo, &QObject::destroyed, label, &QObject::deleteLater);
}

void Control::setFont(const Font& font) const {
  const auto c = state_.lock();
  if (!c || !c->widget) return;
  Font used = font;
  if (used.size <= 0) used.size = theme().fontSize;
  c->widget->setFont(qtFont(used));
  c->host->sizeChanged();
}

void Control::setImage(const Image& image) const {
  const auto c = state_.lock();
  if (!c) return;
  const QPixmap pixmap = QPixmap::fromImage(viewOf(image).copy());
  if (auto* label = widgetAs<QLabel>(c))
    label->setPixmap(pixmap);
  else if (auto* button = widgetAs<QAbstractButton>(c))
    button->setIcon(pixmap), button->setIconSize(pixmap.size());
  else
    return;
  c->host->sizeChanged();
}

void Control::setIcon(std::string_view icon, std::string_view name) const {
  auto* button = widgetAs<QAbstractButton>(state_.lock());
  if (!button) return;
  button->setIcon(themeIcon(std::string(icon)));
  button->setAccessibleName(toQt(name));
  button->setToolTip(toQt(name));
}

int Control::checked() const {
  const auto c = state_.lock();
  if (const auto* box = widgetAs<QCheckBox>(c)) return box->checkState() == Qt::PartiallyChecked ? 2 : box->isChecked();
  const auto* button = widgetAs<QAbstractButton>(c);
  return button && button->isChecked();
}

void Control::check(int state) const {
  const auto c = state_.lock();
  if (auto* box = widgetAs<QCheckBox>(c)) {
    box->setCheckState(state == 2 ? Qt::PartiallyChecked : state ? Qt::Checked : Qt::Unchecked);
    return;
  }
  auto* button = widgetAs<QAbstractButton>(c);
  if (!button || !button->isCheckable()) return;
  // A set in which nothing is chosen is something only the program makes.
  QButtonGroup* set = button->group();
  if (set && !state) set->setExclusive(false);
  button->setChecked(state != 0);
  if (set && !state) set->setExclusive(true);
}

void Control::selectText(int from, int to) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* line = c->line()) {
    const int end = to < 0 ? int(line->text().size()) : to;
    line->setSelection(from, end - from);
  } else if (auto* edit = widgetAs<QPlainTextEdit>(c)) {
    QTextCursor cursor = edit->textCursor();
    const int size = edit->document()->characterCount() - 1;
    cursor.setPosition(std::clamp(from, 0, size));
    cursor.setPosition(to < 0 ? size : std::clamp(to, 0, size), QTextCursor::KeepAnchor);
    edit->setTextCursor(cursor);
  }
}

std::pair<int, int> Control::textSelection() const {
  const auto c = state_.lock();
  if (!c) return {};
  if (const auto* line = c->line()) {
    if (!line->hasSelectedText()) return {line->cursorPosition(), line->cursorPosition()};
    return {line->selectionStart(), line->selectionEnd()};
  }
  if (const auto* edit = widgetAs<QPlainTextEdit>(c))
    return {edit->textCursor().selectionStart(), edit->textCursor().selectionEnd()};
  return {};
}

void Control::replaceSelection(std::string_view text) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* line = c->line())
    line->insert(toQt(text));
  else if (auto* edit = widgetAs<QPlainTextEdit>(c))
    edit->insertPlainText(toQt(text));
}

void Control::limitText(int characters) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* line = c->line()) line->setMaxLength(characters > 0 ? characters : 32767);
  c->about.maxLength = characters;
}

void Control::markWrong() const {
  const auto c = state_.lock();
  if (c && c->widget) setWrongInput(*c->widget);
}

void Control::setStepper(Stepper stepper) const {
  if (const auto c = state_.lock()) c->stepper = std::move(stepper);
}

void Control::setRange(int from, int to, int page) const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  if (auto* bar = widgetAs<QAbstractSlider>(c))
    bar->setRange(from, std::max(from, to)), bar->setPageStep(page);
  else if (auto* progress = widgetAs<QProgressBar>(c))
    progress->setRange(from, to);
}

int Control::position() const {
  const auto c = state_.lock();
  if (const auto* bar = widgetAs<QAbstractSlider>(c)) return bar->value();
  const auto* progress = widgetAs<QProgressBar>(c);
  return progress ? progress->value() : 0;
}

void Control::setPosition(int position) const {
  const auto c = state_.lock();
  if (auto* bar = widgetAs<QAbstractSlider>(c))
    bar->setValue(position);
  else if (auto* progress = widgetAs<QProgressBar>(c))
    progress->setValue(position);
}

}  // namespace fv
