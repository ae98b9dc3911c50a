/*
 * Builds the widget that a description asks for and ties its signals to the control's state.
 * makeControl() fills the state and keeps it quiet while makeWidget() picks a maker by kind, so
 * setting up reports nothing through report(). Later, clicks, typed text and focus go through
 * report(), arrows through step(), and scroll bars and sliders straight to the host. The widgets
 * and their handlers hold plain references to the state, so it must outlive them; its destructor
 * deletes the widget.
 */
#include <QAbstractSpinBox>
#include <QButtonGroup>
#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QSlider>
#include <QTabBar>
#include <QToolButton>
#include <QVBoxLayout>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/dialogs/qt_control_widgets.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// A second click takes the tick away, whatever state it was in.
class CheckBox : public QCheckBox {
 public:
  using QCheckBox::QCheckBox;

 protected:
  // State 0 gives 1, while 1 and 2 both give 0, so a click never leads to the middle state.
  void nextCheckState() override { setCheckState(checkState() == Qt::Unchecked ? Qt::Checked : Qt::Unchecked); }
};

// All four arrow keys move through a set, whatever way it is laid out.
class Choice : public QRadioButton {
 public:
  // The Tab key comes to the one that is chosen, whoever chose it.
  explicit Choice(QWidget* parent) : QRadioButton(parent) {
    connect(this, &QRadioButton::toggled, this, [this](bool isChosen) {
      // Only the newly chosen button acts. It makes itself the stop for the Tab key and leaves the
      // others reachable by click alone; the one that lost the choice has nothing to do.
      if (!isChosen || !group()) return;
      for (QAbstractButton* each : group()->buttons()) {
        each->setFocusPolicy(each == this ? Qt::StrongFocus : Qt::ClickFocus);
      }
    });
  }

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const bool back = event->key() == Qt::Key_Up || event->key() == Qt::Key_Left;
    if (!group() || (!back && event->key() != Qt::Key_Down && event->key() != Qt::Key_Right))
      return QRadioButton::keyPressEvent(event);
    const QList<QAbstractButton*> set = group()->buttons();
    qsizetype place = set.indexOf(this);
    // Adding size - 1 is a step back without going negative: in a set of 3, back from 0 gives 2.
    // Disabled and hidden buttons are passed over, and the search ends at this button at the
    // latest, as it is taking keys and so is enabled and visible.
    do place = (place + (back ? set.size() - 1 : 1)) % set.size();
    while (!set[place]->isEnabled() || !set[place]->isVisible());
    set[place]->setFocus(Qt::TabFocusReason);
    // Must follow setFocus(), because the focus leaving this button runs focusOutEvent(), which
    // sets it to false.
    setAsked(group(), true);
    // click() rather than setChecked(), so that the choice is reported as Clicked. One that is
    // chosen already is not reported again.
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
  ArrowField(ControlState& control, QWidget* parent) : QAbstractSpinBox(parent), control_(control) {
    setFocusPolicy(Qt::StrongFocus);  // not with the wheel
  }
  // The base class keeps lineEdit() protected; makeEdit() needs the field for its settings.
  QLineEdit* line() const { return lineEdit(); }
  void stepBy(int steps) override {
    // Remembered so that letGo() can tell the end of a run of steps from the release of any other
    // key or button.
    stepped_ = true;
    control_.step(steps);
  }

 protected:
  StepEnabled stepEnabled() const override {
    // There is no range here to stop at, so both arrows stay live unless the field is read-only.
    return isReadOnly() ? StepEnabled() : StepEnabled(StepUpEnabled | StepDownEnabled);
  }
  QValidator::State validate(QString&, int&) const override { return QValidator::Acceptable; }
  void mouseReleaseEvent(QMouseEvent* event) override {
    QAbstractSpinBox::mouseReleaseEvent(event);
    letGo();
  }
  void keyReleaseEvent(QKeyEvent* event) override {
    QAbstractSpinBox::keyReleaseEvent(event);
    // A held key can send releases between its repeats; only the real one ends the run.
    if (!event->isAutoRepeat()) letGo();
  }
  void wheelEvent(QWheelEvent* event) override {
    // Ignored, the wheel event goes on to the parent, so turning the wheel over a field without
    // the focus leaves its text alone.
    if (!hasFocus()) return event->ignore();
    QAbstractSpinBox::wheelEvent(event);
    letGo();
  }

 private:
  void letGo() {
    // The flag is cleared in the same move, so a run ends with a single step(0), and a release
    // without steps before it sends none.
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
      // The arrows' own size hints don't count, so the two share whatever height the control gets.
      arrow->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
      row->addWidget(arrow);
      connect(arrow, &QToolButton::clicked, this, [&control, steps] { control.step(steps); });
      connect(arrow, &QToolButton::released, this, [&control, arrow] {
        // With auto repeat a held button emits released at every repeat while it is still down.
        // Only a release with the button up sends step(0).
        if (!arrow->isDown()) control.step(0);
      });
    }
  }
};

// The focus of a control, also when a part of it has it.
class FocusWatch : public QObject {
 public:
  // As a child of the widget the watcher goes when the widget does.
  FocusWatch(ControlState& control, QWidget* widget) : QObject(widget), control_(control) {
    widget->installEventFilter(this);
    // In a combo or a field with arrows the line field may get the focus events, so both are
    // watched.
    if (QLineEdit* line = control.line()) line->installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    // Every way out returns false: the filter only listens, and the widget still gets its event.
    if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut) return false;
    const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
    // An opened list, a menu or another window only borrows the focus. A bar that floats is a window of its own.
    const bool byWindow = reason == Qt::ActiveWindowFocusReason && !canvasStateOf(control_.widget->window());
    if (reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason || byWindow) return false;
    const bool focused = event->type() == QEvent::FocusIn;
    // The widget and its line field can both tell of the same change. Only a real turn from one
    // state to the other goes further.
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
  // Length limit, password and arrows are for single-line fields; the field of several lines
  // returns before them.
  if (about.lines > 1) {
    auto* edit = new QPlainTextEdit(parent);
    edit->setReadOnly(about.readOnly);
    // Tab moves on to the next control instead of being typed.
    edit->setTabChangesFocus(true);
    edit->document()->setDocumentMargin(fieldPadding(nullptr) - 2);  // begins where the text of other fields does
    QObject::connect(edit, &QPlainTextEdit::textChanged, edit, [&control] { control.report(Changed); });
    return edit;
  }
  QWidget* widget = nullptr;
  QLineEdit* line = nullptr;
  // The settings below go to the line field inside, while the whole field with its arrows is what
  // is returned.
  if (about.spin) {
    auto* field = new ArrowField(control, parent);
    line = field->line();
    widget = field;
  } else {
    widget = line = new QLineEdit(parent);
  }
  // 0 leaves the toolkit's own limit in place.
  if (about.maxLength > 0) line->setMaxLength(about.maxLength);
  if (about.password) line->setEchoMode(QLineEdit::Password);
  line->setReadOnly(about.readOnly);
  // Unlike textEdited, textChanged also comes when the program sets the text. That is how a change
  // made by ControlState::step() gets reported.
  QObject::connect(line, &QLineEdit::textChanged, widget, [&control] { control.report(Changed); });
  return widget;
}

QWidget* makeButton(ControlState& control, QWidget* parent, QButtonGroup* set) {
  QAbstractButton* button = nullptr;
  if (control.about.kind == ControlKind::Check) {
    button = new CheckBox(parent);
  } else if (control.about.kind == ControlKind::Radio) {
    button = new Choice(parent);
    // Without a set the button has no group, and its arrow keys fall back to the toolkit's way.
    if (set) set->addButton(button);
  } else {
    auto* push = new QPushButton(parent);
    // In a dialog a push button would otherwise take over the Enter key when it has the focus; so
    // Enter stays with the default button.
    push->setAutoDefault(false);
    push->setDefault(control.about.isDefault);
    setTextLook(*push, control.about.isDefault ? TypeUse::DefaultButton : TypeUse::PushButton);
    button = push;
  }
  button->setText(toQt(control.about.text));
  // Comes after the button has joined its set, because toggled does nothing without a group and
  // the Tab key would not find the chosen button.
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
  // The signal comes before value() changes, while sliderPosition() is already the new place;
  // hence the host is given that one. Any action that isn't a line or page step, such as dragging
  // or a jump to an end, counts as Track.
  QObject::connect(bar, &QAbstractSlider::actionTriggered, bar, [&control, bar](int action) {
    const auto step = action == QAbstractSlider::SliderSingleStepAdd   ? ScrollStep::LineDown
                      : action == QAbstractSlider::SliderSingleStepSub ? ScrollStep::LineUp
                      : action == QAbstractSlider::SliderPageStepAdd   ? ScrollStep::PageDown
                      : action == QAbstractSlider::SliderPageStepSub   ? ScrollStep::PageUp
                                                                       : ScrollStep::Track;
    control.host->scrolled(control, step, bar->sliderPosition());
  });
  // Letting go of the handle sends End with the final place, so the host can tell it from the
  // Track steps before.
  QObject::connect(bar, &QAbstractSlider::sliderReleased, bar,
                   [&control, bar] { control.host->scrolled(control, ScrollStep::End, bar->sliderPosition()); });
  return bar;
}

QWidget* makeWidget(ControlState& control, QWidget* parent, QButtonGroup* set) {
  switch (control.about.kind) {
    case ControlKind::Picture:
      return makePicture(control, parent);
    case ControlKind::Label:
    case ControlKind::Pane:
    case ControlKind::Group:
      return makeWords(control, parent);
    case ControlKind::Edit:
      return makeEdit(control, parent);
    case ControlKind::Combo:
      return makeCombo(control, parent);
    case ControlKind::Check:
    case ControlKind::Radio:
    case ControlKind::Button:
      return makeButton(control, parent, set);
    case ControlKind::List:
      return makeList(control, parent);
    case ControlKind::Scroll:
    case ControlKind::Slider:
      return makeScroll(control, parent);
    case ControlKind::Area:
      return makeArea(control, parent);
    case ControlKind::Panel:
      return makePanel(parent);
    case ControlKind::Spin:
      return new Arrows(control, parent);
    case ControlKind::Tabs: {
      auto* tabs = new QTabBar(parent);
      tabs->setDrawBase(false);
      // The bar also emits this when a first tab goes in or the current one is removed; insert()
      // and remove() hold a Quiet against that.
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
  // These kinds have no widget, but makeControl() still returns a control that keeps their text
  // and number.
  return nullptr;
}

}  // namespace

std::shared_ptr<ControlState> makeControl(const ControlDescription& description, QWidget* parent, ControlHost& host,
                                          QButtonGroup* set) {
  // report() and step() call shared_from_this(), which needs a shared owner.
  auto control = std::make_shared<ControlState>();
  control->about = description;
  control->host = &host;
  control->text = description.text;
  control->shown = !description.hidden;
  // Stays on until the end of the setup, since makers may set text or a choice after they have
  // connected their signals.
  control->quiet = true;
  QWidget* widget = makeWidget(*control, parent, set);
  control->widget = widget;
  control->id = description.id;
  if (widget) {
    // Needs the widget in place, because setId() also passes the number to the widget and its
    // inner parts. The plain assignment above serves kinds without one.
    control->setId(description.id);
    widget->setEnabled(!description.disabled);
    if (auto* label = qobject_cast<QLabel*>(widget)) {
      showLabelText(*control);
      label->setWordWrap(description.kind == ControlKind::Label);
      if (description.lines > 1) label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    }
    // Made after control->widget is set, as the watcher calls line(), which looks there. A widget
    // that takes no focus needs none.
    if (widget->focusPolicy() != Qt::NoFocus) new FocusWatch(*control, widget);
  }
  control->quiet = false;
  return control;
}

}  // namespace fv
