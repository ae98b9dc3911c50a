#include "platform/desktop/dialogs/control.h"

#include <QAbstractButton>
#include <QAbstractItemView>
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
#include <QStandardItemModel>
#include <QTabBar>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

constexpr int dataRole = Qt::UserRole + 1;

// While the program itself changes a control, nothing is reported.
class Quiet {
 public:
  explicit Quiet(ControlState& control) : control_(control), before_(std::exchange(control.quiet, true)) {}
  ~Quiet() { control_.quiet = before_; }

 private:
  ControlState& control_;
  bool before_;
};

template <typename Widget>
Widget* as(const std::shared_ptr<ControlState>& control) {
  return control ? qobject_cast<Widget*>(control->widget.data()) : nullptr;
}

// The number in the text, one step further for each arrow; nothing else in the text changes.
QString stepNumber(const QString& text, int steps) {
  const auto isPart = [](QChar c) { return c.isDigit() || c == u'.' || c == u','; };
  qsizetype first = 0;
  while (first < text.size() && !text[first].isDigit()) ++first;
  qsizetype end = first;
  while (end < text.size() && isPart(text[end])) ++end;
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

}  // namespace

ControlState::~ControlState() { delete widget.data(); }

void ControlState::setId(int number) {
  id = number & 0xFFFF;
  if (!widget) return;
  setControlNumber(*widget, id);
  for (QWidget* part : widget->findChildren<QWidget*>()) setControlNumber(*part, id);
}

void ControlState::report(int notification) {
  if (quiet || !host) return;
  const auto self = shared_from_this();
  host->notified(*this, notification);
}

void ControlState::step(int steps) {
  if (!host) return;
  const auto self = shared_from_this();
  if (host->stepped(*this, steps) || steps == 0) return;
  if (QLineEdit* field = line()) {
    field->setText(stepper ? toQt(stepper(fromQt(field->text()), steps)) : stepNumber(field->text(), steps));
    field->selectAll();
  }
}

QLineEdit* ControlState::line() const {
  if (auto* edit = qobject_cast<QLineEdit*>(widget.data())) return edit;
  if (auto* combo = qobject_cast<QComboBox*>(widget.data())) return combo->lineEdit();
  return about.kind == ControlKind::Edit && widget ? widget->findChild<QLineEdit*>() : nullptr;
}

QStandardItemModel* ControlState::entries() const {
  if (auto* combo = qobject_cast<QComboBox*>(widget.data())) return qobject_cast<QStandardItemModel*>(combo->model());
  if (auto* list = qobject_cast<QListView*>(widget.data())) return qobject_cast<QStandardItemModel*>(list->model());
  return nullptr;
}

static QString withoutLetterMarks(QString text) {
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
    for (qsizetype i = text.indexOf(u'&'); i >= 0; i = text.indexOf(u'&', i + 1))
      if (fixed || (i + 1 < text.size() && text[i + 1] == u'&')) text.remove(i, 1);
  }
  label->setTextFormat(Qt::PlainText);
  label->setText(text);
}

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
  if (const auto* edit = as<QPlainTextEdit>(c)) return fromQt(edit->toPlainText());
  if (const auto* button = as<QAbstractButton>(c)) return fromQt(button->text());
  if (const auto* combo = as<QComboBox>(c)) return fromQt(combo->currentText());
  return c->text;
}

void Control::setText(std::string_view text) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* combo = as<QComboBox>(c)) {
    const Quiet quiet(*c);
    if (combo->isEditable())
      combo->setEditText(toQt(text));
    else
      combo->setCurrentIndex(find(text));
  } else if (auto* line = c->line()) {
    line->setText(toQt(text));
  } else if (auto* edit = as<QPlainTextEdit>(c)) {
    const Quiet quiet(*c);
    edit->setPlainText(toQt(text));
  } else if (auto* button = as<QAbstractButton>(c)) {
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
  if (const auto* list = as<QListView>(c)) list->viewport()->update();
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
  auto* combo = as<QComboBox>(c);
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
  if (auto* label = as<QLabel>(c))
    label->setPixmap(pixmap);
  else if (auto* button = as<QAbstractButton>(c))
    button->setIcon(pixmap), button->setIconSize(pixmap.size());
  else
    return;
  c->host->sizeChanged();
}

void Control::setIcon(std::string_view icon, std::string_view name) const {
  auto* button = as<QAbstractButton>(state_.lock());
  if (!button) return;
  button->setIcon(themeIcon(std::string(icon)));
  button->setAccessibleName(toQt(name));
  button->setToolTip(toQt(name));
}

int Control::checked() const {
  const auto c = state_.lock();
  if (const auto* box = as<QCheckBox>(c)) return box->checkState() == Qt::PartiallyChecked ? 2 : box->isChecked();
  const auto* button = as<QAbstractButton>(c);
  return button && button->isChecked();
}

void Control::check(int state) const {
  const auto c = state_.lock();
  if (auto* box = as<QCheckBox>(c)) {
    box->setCheckState(state == 2 ? Qt::PartiallyChecked : state ? Qt::Checked : Qt::Unchecked);
    return;
  }
  auto* button = as<QAbstractButton>(c);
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
  } else if (auto* edit = as<QPlainTextEdit>(c)) {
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
  if (const auto* edit = as<QPlainTextEdit>(c))
    return {edit->textCursor().selectionStart(), edit->textCursor().selectionEnd()};
  return {};
}

void Control::replaceSelection(std::string_view text) const {
  const auto c = state_.lock();
  if (!c) return;
  if (auto* line = c->line())
    line->insert(toQt(text));
  else if (auto* edit = as<QPlainTextEdit>(c))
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

int Control::count() const {
  const auto c = state_.lock();
  if (const auto* tabs = as<QTabBar>(c)) return tabs->count();
  const auto* entries = c ? c->entries() : nullptr;
  return entries ? entries->rowCount() : 0;
}

int Control::add(std::string_view text, std::int64_t data) const {
  int index = count();
  const auto c = state_.lock();
  if (c && c->about.sorted) {
    int first = 0;
    const QString wanted = toQt(text);
    while (first < index) {
      const int middle = (first + index) / 2;
      if (QString::localeAwareCompare(toQt(entry(middle)), wanted) <= 0)
        first = middle + 1;
      else
        index = middle;
    }
  }
  insert(index, text, data);
  return index;
}

void Control::insert(int index, std::string_view text, std::int64_t data) const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  index = index < 0 ? count() : std::min(index, count());
  if (auto* tabs = as<QTabBar>(c)) {
    tabs->insertTab(index, toQt(text));
    tabs->setTabData(index, qlonglong(data));
    return;
  }
  auto* entries = c->entries();
  if (!entries) return;
  const int chosen = selected();
  auto* item = new QStandardItem(toQt(text));
  item->setData(qlonglong(data), dataRole);
  if (c->about.ticks) item->setCheckable(true);
  entries->insertRow(index, item);
  // The toolkit chooses the first entry of a closed list by itself.
  if (as<QComboBox>(c) && chosen < 0) select(-1);
}

void Control::remove(int index) const {
  const auto c = state_.lock();
  if (!c || index < 0 || index >= count()) return;
  const Quiet quiet(*c);
  const int chosen = selected();
  if (auto* tabs = as<QTabBar>(c)) return tabs->removeTab(index);
  c->entries()->removeRow(index);
  if (chosen == index) select(-1);
}

void Control::clear() const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  if (auto* tabs = as<QTabBar>(c))
    while (tabs->count() > 0) tabs->removeTab(0);
  if (auto* entries = c->entries()) entries->removeRows(0, entries->rowCount());
}

std::string Control::entry(int index) const {
  const auto c = state_.lock();
  if (index < 0 || index >= count()) return {};
  if (const auto* tabs = as<QTabBar>(c)) return fromQt(tabs->tabText(index));
  return fromQt(c->entries()->item(index)->text());
}

std::int64_t Control::data(int index) const {
  const auto c = state_.lock();
  if (index < 0 || index >= count()) return 0;
  if (const auto* tabs = as<QTabBar>(c)) return tabs->tabData(index).toLongLong();
  return c->entries()->item(index)->data(dataRole).toLongLong();
}

void Control::setData(int index, std::int64_t data) const {
  const auto c = state_.lock();
  if (index < 0 || index >= count()) return;
  const Quiet quiet(*c);
  if (auto* tabs = as<QTabBar>(c))
    tabs->setTabData(index, qlonglong(data));
  else
    c->entries()->item(index)->setData(qlonglong(data), dataRole);
}

int Control::find(std::string_view text) const {
  const QString wanted = toQt(text);
  for (int i = 0; i < count(); ++i)
    if (wanted.compare(toQt(entry(i)), Qt::CaseInsensitive) == 0) return i;
  return -1;
}

// Begins behind the entry that is given and goes round.
int Control::findPrefix(std::string_view text, int after) const {
  const QString wanted = toQt(text);
  const int entries = count();
  for (int i = 1; i <= entries; ++i) {
    const int index = (std::max(after, -1) + i) % entries;
    if (toQt(entry(index)).startsWith(wanted, Qt::CaseInsensitive)) return index;
  }
  return -1;
}

int Control::selected() const {
  const auto c = state_.lock();
  if (const auto* combo = as<QComboBox>(c)) return combo->currentIndex();
  if (const auto* tabs = as<QTabBar>(c)) return tabs->currentIndex();
  if (const auto* list = as<QListView>(c)) {
    const QModelIndexList chosen = list->selectionModel()->selectedRows();
    return chosen.isEmpty() ? -1 : chosen.first().row();
  }
  return -1;
}

void Control::select(int index) const {
  const auto c = state_.lock();
  if (!c) return;
  if (index < 0 || index >= count()) index = -1;
  const Quiet quiet(*c);
  if (auto* combo = as<QComboBox>(c)) {
    combo->setCurrentIndex(index);
    if (index < 0 && combo->isEditable()) combo->clearEditText();
  } else if (auto* tabs = as<QTabBar>(c)) {
    tabs->setCurrentIndex(index);
  } else if (auto* list = as<QListView>(c)) {
    if (index < 0) return list->selectionModel()->clear();
    const QModelIndex entry = list->model()->index(index, 0);
    list->selectionModel()->setCurrentIndex(entry, QItemSelectionModel::ClearAndSelect);
    list->scrollTo(entry);
  }
}

bool Control::isSelected(int index) const {
  const auto c = state_.lock();
  const auto* list = as<QListView>(c);
  if (!list) return index >= 0 && index == selected();
  if (index < 0 || index >= count()) return false;
  if (c->about.ticks) return c->entries()->item(index)->checkState() == Qt::Checked;
  return list->selectionModel()->isSelected(list->model()->index(index, 0));
}

void Control::setSelected(int index, bool selected) const {
  const auto c = state_.lock();
  auto* list = as<QListView>(c);
  if (!list || index >= count()) return;
  const Quiet quiet(*c);
  const int first = index < 0 ? 0 : index;
  const int end = index < 0 ? count() : index + 1;
  for (int i = first; i < end; ++i) {
    if (c->about.ticks)
      c->entries()->item(i)->setCheckState(selected ? Qt::Checked : Qt::Unchecked);
    else
      list->selectionModel()->select(list->model()->index(i, 0),
                                     selected ? QItemSelectionModel::Select : QItemSelectionModel::Deselect);
  }
}

int Control::current() const {
  const auto* list = as<QListView>(state_.lock());
  return list ? list->currentIndex().row() : selected();
}

int Control::top() const {
  const auto* list = as<QListView>(state_.lock());
  return list ? std::max(0, list->indexAt({1, 1}).row()) : 0;
}

void Control::setTop(int index) const {
  if (auto* list = as<QListView>(state_.lock()))
    list->scrollTo(list->model()->index(index, 0), QAbstractItemView::PositionAtTop);
}

void Control::setEntryPainter(std::function<void(Surface&, const EntryPaint&)> paint) const {
  if (const auto c = state_.lock()) c->paintEntry = std::move(paint);
  repaint();
}

void Control::setStepper(Stepper stepper) const {
  if (const auto c = state_.lock()) c->stepper = std::move(stepper);
}

void Control::setRange(int from, int to, int page) const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  if (auto* bar = as<QAbstractSlider>(c))
    bar->setRange(from, std::max(from, to)), bar->setPageStep(page);
  else if (auto* progress = as<QProgressBar>(c))
    progress->setRange(from, to);
}

int Control::position() const {
  const auto c = state_.lock();
  if (const auto* bar = as<QAbstractSlider>(c)) return bar->value();
  const auto* progress = as<QProgressBar>(c);
  return progress ? progress->value() : 0;
}

void Control::setPosition(int position) const {
  const auto c = state_.lock();
  if (auto* bar = as<QAbstractSlider>(c))
    bar->setValue(position);
  else if (auto* progress = as<QProgressBar>(c))
    progress->setValue(position);
}

}  // namespace fv
