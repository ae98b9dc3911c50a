#include <QAbstractSpinBox>
#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPainter>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStylePainter>
#include <QStyledItemDelegate>
#include <QTabBar>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/pictures.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_faces.h"
#include "platform/desktop/look/qt_screen_picture.h"
#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

void paintThrough(QPainter& painter, const QRect& place, const std::function<void(Surface&)>& paint) {
  if (place.isEmpty()) return;
  const double scale = painter.device()->devicePixelRatioF();
  ScreenPicture picture;
  picture.create(fromQt(place.size()), scale);
  paint(picture.surface);
  painter.drawImage(place.topLeft(), viewOf(picture.pixels, scale));
}

namespace {

// Entries of lists and of opened combos: text in columns, or the program's own painting.
class EntryDelegate : public QStyledItemDelegate {
 public:
  EntryDelegate(ControlState& control, QObject* parent) : QStyledItemDelegate(parent), control_(control) {}

  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QSize size = QStyledItemDelegate::sizeHint(option, index);
    constexpr int Sample = 64;  // as wide as they get, with the gap to the name behind it
    if (control_.paintEntry) size.rwidth() += Sample;
    return size;
  }

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    if (!control_.paintEntry && control_.about.columns.empty())
      return QStyledItemDelegate::paint(painter, option, index);
    QStyleOptionViewItem item = option;
    initStyleOption(&item, index);
    const QStyle* style = item.widget->style();
    const int margin = style->pixelMetric(QStyle::PM_FocusFrameHMargin, nullptr, item.widget) + 1;
    const QRect place =
        style->subElementRect(QStyle::SE_ItemViewItemText, &item, item.widget).adjusted(margin, 0, -margin, 0);
    const QString text = std::exchange(item.text, {});
    style->drawControl(QStyle::CE_ItemViewItem, &item, painter, item.widget);
    const bool selected = item.state & QStyle::State_Selected;
    const bool enabled = item.state & QStyle::State_Enabled;
    const Color color = theme()[!enabled ? Role::TextOff : selected ? Role::OnTint : Role::Text];
    if (control_.paintEntry) {
      paintThrough(*painter, place, [&](Surface& surface) {
        control_.paintEntry(surface, {.index = index.row(),
                                      .rect = {0, 0, place.width(), place.height()},
                                      .selected = selected,
                                      .enabled = enabled,
                                      .text = color});
      });
    } else {
      painter->save();
      painter->setPen(toQt(color));
      painter->setFont(item.font);
      paintColumns(*painter, place, text);
      painter->restore();
    }
  }

 private:
  void paintColumns(QPainter& painter, const QRect& place, const QString& text) const {
    const QStringList cells = text.split('\t');
    const int unit = painter.fontMetrics().averageCharWidth();
    for (qsizetype i = 0; i < cells.size(); ++i) {
      const auto stop = [&](qsizetype column) {
        const auto& stops = control_.about.columns;
        return column == 0                        ? place.left()
               : column > qsizetype(stops.size()) ? place.right()
                                                  : place.left() + stops[std::size_t(column - 1)] * unit;
      };
      const int end = i + 1 < cells.size() ? stop(i + 1) - unit : place.right();
      const QRect cell(stop(i), place.top(), std::max(0, end - stop(i)), place.height());
      painter.drawText(cell, Qt::AlignVCenter | Qt::TextSingleLine,
                       painter.fontMetrics().elidedText(cells[i], Qt::ElideRight, cell.width()));
    }
  }

  ControlState& control_;
};

// Words and pictures may stand for another control.
class Words : public QLabel {
 public:
  Words(ControlState& control, QWidget* parent) : QLabel(parent), control_(control) {}

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    if (control_.about.labelOf != 0 && event->button() == Qt::LeftButton)
      control_.host->clickOn(control_.about.labelOf);
    else
      event->ignore();  // the dialog looks after it
  }

  ControlState& control_;
};

// A second click takes the tick away, whatever state it was in.
class CheckBox : public QCheckBox {
 public:
  using QCheckBox::QCheckBox;

 protected:
  void nextCheckState() override { setCheckState(checkState() == Qt::Unchecked ? Qt::Checked : Qt::Unchecked); }
};

// All four arrow keys move through a set, whatever way it is laid out.
class Choice : public QRadioButton {
 public:
  using QRadioButton::QRadioButton;

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const bool back = event->key() == Qt::Key_Up || event->key() == Qt::Key_Left;
    if (!group() || (!back && event->key() != Qt::Key_Down && event->key() != Qt::Key_Right))
      return QRadioButton::keyPressEvent(event);
    const QList<QAbstractButton*> set = group()->buttons();
    qsizetype place = set.indexOf(this);
    do place = (place + (back ? set.size() - 1 : 1)) % set.size();
    while (!set[place]->isEnabled() || !set[place]->isVisible());
    set[place]->setFocus(Qt::TabFocusReason);
    setAsked(group(), true);
    if (!set[place]->isChecked()) set[place]->click();
  }
  void focusOutEvent(QFocusEvent* event) override {
    setAsked(group(), false);
    QRadioButton::focusOutEvent(event);
  }
};

// A field with arrows that takes any text: what a step means is the program's affair.
class ArrowField : public QAbstractSpinBox {
 public:
  ArrowField(ControlState& control, QWidget* parent) : QAbstractSpinBox(parent), control_(control) {}
  QLineEdit* line() const { return lineEdit(); }
  void stepBy(int steps) override {
    stepped_ = true;
    control_.step(steps);
  }

 protected:
  StepEnabled stepEnabled() const override {
    return isReadOnly() ? StepEnabled() : StepEnabled(StepUpEnabled | StepDownEnabled);
  }
  QValidator::State validate(QString&, int&) const override { return QValidator::Acceptable; }
  void mouseReleaseEvent(QMouseEvent* event) override {
    QAbstractSpinBox::mouseReleaseEvent(event);
    letGo();
  }
  void keyReleaseEvent(QKeyEvent* event) override {
    QAbstractSpinBox::keyReleaseEvent(event);
    if (!event->isAutoRepeat()) letGo();
  }
  void wheelEvent(QWheelEvent* event) override {
    if (!hasFocus()) return event->ignore();
    QAbstractSpinBox::wheelEvent(event);
    letGo();
  }

 private:
  void letGo() {
    if (std::exchange(stepped_, false)) control_.step(0);
  }
  ControlState& control_;
  bool stepped_ = false;
};

// Two arrows by themselves, beside a control that has none.
class Arrows : public QWidget {
 public:
  Arrows(ControlState& control, QWidget* parent) : QWidget(parent) {
    auto* row = new QVBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    for (const int steps : {1, -1}) {
      auto* arrow = new QToolButton(this);
      arrow->setArrowType(steps > 0 ? Qt::UpArrow : Qt::DownArrow);
      arrow->setAutoRepeat(true);
      arrow->setAutoRaise(true);
      arrow->setFocusPolicy(Qt::NoFocus);
      arrow->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
      row->addWidget(arrow);
      connect(arrow, &QToolButton::clicked, this, [&control, steps] { control.step(steps); });
      connect(arrow, &QToolButton::released, this, [&control, arrow] {
        if (!arrow->isDown()) control.step(0);
      });
    }
  }
};

class ChoiceBox : public QComboBox {
 public:
  ChoiceBox(ControlState& control, QWidget* parent) : QComboBox(parent), control_(control) {
    setItemDelegate(new EntryDelegate(control, this));
    setMaxVisibleItems(16);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setInsertPolicy(NoInsert);
    connect(this, &QComboBox::activated, this, [this] {
      chosen_ = true;
      control_.report(Chosen);
    });
    connect(this, &QComboBox::currentIndexChanged, this, [this] {
      if (hasFocus()) describeFocused(control_);
    });
  }

  void showPopup() override {
    control_.report(ListOpened);
    chosen_ = false;
    open_ = true;
    // Names that are longer than the field are seen whole in the list.
    view()->setMinimumWidth(std::min(480, view()->sizeHintForColumn(0) + 2 * view()->frameWidth() + 24));
    QComboBox::showPopup();
  }
  void hidePopup() override {
    QComboBox::hidePopup();
    if (!std::exchange(open_, false)) return;
    // The toolkit tells the choice only after the list has closed.
    QTimer::singleShot(0, this, [this] {
      if (!chosen_) control_.report(ListCancelled);
      control_.report(ListClosed);
    });
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    if (!control_.paintEntry || isEditable()) return QComboBox::paintEvent(event);
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    const Color color = theme()[isEnabled() ? Role::Text : Role::TextOff];
    paintThrough(painter, field, [&](Surface& surface) {
      control_.paintEntry(surface, {.index = currentIndex(),
                                    .rect = {0, 0, field.width(), field.height()},
                                    .enabled = isEnabled(),
                                    .inField = true,
                                    .text = color});
    });
  }
  void wheelEvent(QWheelEvent* event) override {
    if (hasFocus())
      QComboBox::wheelEvent(event);
    else
      event->ignore();
  }

 private:
  ControlState& control_;
  bool open_ = false;
  bool chosen_ = false;
};

class ListBox : public QListView {
 public:
  ListBox(ControlState& control, QWidget* parent) : QListView(parent) {
    auto* entries = new QStandardItemModel(this);
    setModel(entries);
    setItemDelegate(new EntryDelegate(control, this));
    setEditTriggers(NoEditTriggers);
    setUniformItemSizes(true);
    const bool several = control.about.several && !control.about.ticks;
    setSelectionMode(several ? ExtendedSelection : SingleSelection);
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, [&control] { control.report(Chosen); });
    connect(this, &QListView::doubleClicked, this, [&control] { control.report(DoubleClicked); });
    if (control.about.ticks)
      connect(entries, &QStandardItemModel::itemChanged, this, [&control] { control.report(Chosen); });
  }
};

// What the program paints itself.
class AreaBox : public QWidget {
 public:
  AreaBox(ControlState& control, QWidget* parent) : QWidget(parent), control_(control) { setMouseTracking(true); }

 protected:
  // A dialog or canvas in it fills it.
  void resizeEvent(QResizeEvent*) override {
    for (QObject* child : children())
      if (child->isWidgetType()) static_cast<QWidget*>(child)->setGeometry(insideOf(control_));
  }
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const QRect inside = insideOf(control_);
    if (!control_.about.bare) {
      faces::box(painter, rect(), 0, Qt::white, qtColor(Role::Edge));  // paper
    }
    paintThrough(painter, inside, [&](Surface& surface) { control_.host->paintArea(control_, surface); });
  }

 private:
  ControlState& control_;
};

// An icon or a larger drawing by its name, or what the program shows in its place. It follows the theme and the screen.
class PictureBox : public Words {
 public:
  PictureBox(ControlState& control, QWidget* parent)
      : Words(control, parent), drawn_(toQt(pictureSize(control.about.picture))) {}

  QSize sizeHint() const override {
    if (!pixmap().isNull()) return pixmap().deviceIndependentSize().toSize();
    return drawn_.isEmpty() ? QSize(1, 1) * theme().measures.icon : drawn_;
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    if (!pixmap().isNull()) return QLabel::paintEvent(event);
    QPainter painter(this);
    const std::string& name = control_.about.picture;
    const double scale = devicePixelRatioF();
    if (drawn_.isEmpty()) {
      const int side = theme().measures.icon;
      const Image& icon = iconImage(name, side, theme()[isEnabled() ? Role::Text : Role::TextOff], scale);
      painter.drawImage(QRect(0, (height() - side) / 2, side, side), viewOf(icon));
      return;
    }
    if (control_.about.stretch) {  // the panel of a wizard page
      QLinearGradient ground(0, 0, 0, height());
      ground.setColorAt(0, qtColor(Role::Tint));
      ground.setColorAt(1, qtColor(Role::TintStrong));
      painter.fillRect(rect(), ground);
    }
    // In a wizard it keeps its share of the page when type is large.
    const double growth = control_.about.stretch ? double(theme().measures.row) / Measures().row : 1;
    const Image picture = pictureImage(name, scale * growth);
    QRect place({}, drawn_ * growth);
    place.moveCenter(rect().center());
    painter.drawImage(place, viewOf(picture));
  }

 private:
  QSize drawn_;  // of a larger drawing
};

// A tinted field behind other controls.
class PanelBox : public QWidget {
 public:
  using QWidget::QWidget;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(qtColor(Role::Hover));
    painter.drawRoundedRect(rect(), theme().measures.panelRadius, theme().measures.panelRadius);
  }
};

// The focus of a control, also when a part of it has it.
class FocusWatch : public QObject {
 public:
  FocusWatch(ControlState& control, QWidget* widget) : QObject(widget), control_(control) {
    widget->installEventFilter(this);
    if (QLineEdit* line = control.line()) line->installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut) return false;
    const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
    // An opened list, a menu or another window only borrows the focus. A bar that floats is a window of its own.
    const bool byWindow = reason == Qt::ActiveWindowFocusReason && !canvasStateOf(control_.widget->window());
    if (reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason || byWindow) return false;
    const bool focused = event->type() == QEvent::FocusIn;
    if (std::exchange(focused_, focused) == focused) return false;
    if (focused) describeFocused(control_);
    // Many a handler takes all that a button tells for a press.
    if (control_.about.kind != ControlKind::Button) control_.report(focused ? Focused : FocusLost);
    return false;
  }

 private:
  ControlState& control_;
  bool focused_ = false;
};

QWidget* makeEdit(ControlState& control, QWidget* parent) {
  const ControlDescription& about = control.about;
  if (about.lines > 1) {
    auto* edit = new QPlainTextEdit(parent);
    edit->setReadOnly(about.readOnly);
    edit->setTabChangesFocus(true);
    edit->document()->setDocumentMargin(fieldPadding(nullptr) - 2);  // begins where the text of other fields does
    QObject::connect(edit, &QPlainTextEdit::textChanged, edit, [&control] { control.report(Changed); });
    return edit;
  }
  QWidget* widget = nullptr;
  QLineEdit* line = nullptr;
  if (about.spin) {
    auto* field = new ArrowField(control, parent);
    line = field->line();
    widget = field;
  } else {
    widget = line = new QLineEdit(parent);
  }
  if (about.maxLength > 0) line->setMaxLength(about.maxLength);
  if (about.password) line->setEchoMode(QLineEdit::Password);
  line->setReadOnly(about.readOnly);
  QObject::connect(line, &QLineEdit::textChanged, widget, [&control] { control.report(Changed); });
  return widget;
}

QWidget* makeCombo(ControlState& control, QWidget* parent) {
  auto* combo = new ChoiceBox(control, parent);
  if (control.about.editable) {
    combo->setEditable(true);
    combo->setCompleter(nullptr);
    if (control.about.maxLength > 0) combo->lineEdit()->setMaxLength(control.about.maxLength);
    QObject::connect(combo->lineEdit(), &QLineEdit::textEdited, combo, [&control] { control.report(Changed); });
  }
  return combo;
}

QWidget* makeButton(ControlState& control, QWidget* parent, QButtonGroup* set) {
  QAbstractButton* button = nullptr;
  if (control.about.kind == ControlKind::Check) {
    button = new CheckBox(parent);
  } else if (control.about.kind == ControlKind::Radio) {
    button = new Choice(parent);
    if (set) set->addButton(button);
  } else {
    auto* push = new QPushButton(parent);
    push->setAutoDefault(false);
    push->setDefault(control.about.isDefault);
    setTextLook(*push, control.about.isDefault ? TypeUse::DefaultButton : TypeUse::PushButton);
    button = push;
  }
  button->setText(toQt(control.about.text));
  button->setChecked(control.about.checked);
  QObject::connect(button, &QAbstractButton::clicked, button, [&control] { control.report(Clicked); });
  return button;
}

QWidget* makeScroll(ControlState& control, QWidget* parent) {
  const Qt::Orientation along = control.about.vertical ? Qt::Vertical : Qt::Horizontal;
  QAbstractSlider* bar = nullptr;
  if (control.about.kind == ControlKind::Scroll)
    bar = new QScrollBar(along, parent);
  else
    bar = new QSlider(along, parent);
  QObject::connect(bar, &QAbstractSlider::actionTriggered, bar, [&control, bar](int action) {
    const auto step = action == QAbstractSlider::SliderSingleStepAdd   ? ScrollStep::LineDown
                      : action == QAbstractSlider::SliderSingleStepSub ? ScrollStep::LineUp
                      : action == QAbstractSlider::SliderPageStepAdd   ? ScrollStep::PageDown
                      : action == QAbstractSlider::SliderPageStepSub   ? ScrollStep::PageUp
                                                                       : ScrollStep::Track;
    control.host->scrolled(control, step, bar->sliderPosition());
  });
  QObject::connect(bar, &QAbstractSlider::sliderReleased, bar,
                   [&control, bar] { control.host->scrolled(control, ScrollStep::End, bar->sliderPosition()); });
  return bar;
}

QWidget* makeWidget(ControlState& control, QWidget* parent, QButtonGroup* set) {
  switch (control.about.kind) {
    case ControlKind::Picture:
      return new PictureBox(control, parent);
    case ControlKind::Label:
    case ControlKind::Pane:
    case ControlKind::Group:
      return new Words(control, parent);
    case ControlKind::Edit:
      return makeEdit(control, parent);
    case ControlKind::Combo:
      return makeCombo(control, parent);
    case ControlKind::Check:
    case ControlKind::Radio:
    case ControlKind::Button:
      return makeButton(control, parent, set);
    case ControlKind::List:
      return new ListBox(control, parent);
    case ControlKind::Scroll:
    case ControlKind::Slider:
      return makeScroll(control, parent);
    case ControlKind::Area:
      return new AreaBox(control, parent);
    case ControlKind::Panel:
      return new PanelBox(parent);
    case ControlKind::Spin:
      return new Arrows(control, parent);
    case ControlKind::Tabs: {
      auto* tabs = new QTabBar(parent);
      tabs->setDrawBase(false);
      QObject::connect(tabs, &QTabBar::currentChanged, tabs, [&control] { control.report(Chosen); });
      return tabs;
    }
    case ControlKind::Progress: {
      auto* bar = new QProgressBar(parent);
      bar->setTextVisible(false);
      return bar;
    }
    case ControlKind::None:
    case ControlKind::Text:
      break;
  }
  return nullptr;
}

}  // namespace

QRect insideOf(const ControlState& area) {
  const int edge = area.about.bare ? 0 : 1;
  return area.widget->rect().adjusted(edge, edge, -edge, -edge);
}

std::shared_ptr<ControlState> makeControl(const ControlDescription& description, QWidget* parent, ControlHost& host,
                                          QButtonGroup* set) {
  auto control = std::make_shared<ControlState>();
  control->about = description;
  control->host = &host;
  control->text = description.text;
  control->shown = !description.hidden;
  control->quiet = true;
  QWidget* widget = makeWidget(*control, parent, set);
  control->widget = widget;
  control->id = description.id;
  if (widget) {
    control->setId(description.id);
    widget->setEnabled(!description.disabled);
    if (auto* label = qobject_cast<QLabel*>(widget)) {
      showLabelText(*control);
      label->setWordWrap(description.kind == ControlKind::Label);
      if (description.lines > 1) label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    }
    if (widget->focusPolicy() != Qt::NoFocus) new FocusWatch(*control, widget);
  }
  control->quiet = false;
  return control;
}

}  // namespace fv
