#include "platform/desktop/dialogs/spoken_controls.h"

#include <QAccessible>
#include <QAccessibleWidget>
#include <QButtonGroup>
#include <QComboBox>
#include <QLabel>
#include <QRadioButton>
#include <algorithm>

#include "platform/desktop/dialogs/qt_dialog.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {
namespace {

constexpr const char *Question = "question", *Asked = "asked";

QWidget* questionOf(const QAbstractButton& choice) {
  return choice.group() ? choice.group()->property(Question).value<QWidget*>() : nullptr;
}

// The toolkit's own knows of no words above a set of choices.
class AccessibleChoice : public QAccessibleWidget {
 public:
  explicit AccessibleChoice(QRadioButton& choice)
      : QAccessibleWidget(&choice, QAccessible::RadioButton), choice_(choice) {}

  QString text(QAccessible::Text which) const override {
    const QString given = QAccessibleWidget::text(which);
    if (which != QAccessible::Name || !given.isEmpty()) return given;
    return choice_.text().remove(u'&');
  }
  QAccessible::State state() const override {
    QAccessible::State state = QAccessibleWidget::state();
    state.checkable = true;
    state.checked = choice_.isChecked();
    return state;
  }
  QList<QPair<QAccessibleInterface*, QAccessible::Relation>> relations(QAccessible::Relation match) const override {
    auto found = QAccessibleWidget::relations(match);
    QWidget* words = questionOf(choice_);
    if (words && match & QAccessible::Label && !choice_.group()->property(Asked).toBool()) {
      found.append({QAccessible::queryAccessibleInterface(words), QAccessible::Label});
    }
    return found;
  }
  QStringList actionNames() const override { return {toggleAction(), setFocusAction()}; }
  void doAction(const QString& action) override {
    action == toggleAction() ? choice_.click() : QAccessibleWidget::doAction(action);
  }

 private:
  QRadioButton& choice_;
};

QAccessibleInterface* makeAccess(const QString&, QObject* object) {
  if (auto* choice = qobject_cast<QRadioButton*>(object)) return new AccessibleChoice(*choice);
  return nullptr;
}

}  // namespace

static QString textOf(QWidget* words) {
  QAccessibleInterface* access = words ? QAccessible::queryAccessibleInterface(words) : nullptr;
  return access ? access->text(QAccessible::Name) : QString();
}

std::string spokenText(QWidget* words) { return fromQt(textOf(words)); }

void installControlAccess() { QAccessible::installFactory(makeAccess); }

void setQuestion(QButtonGroup& choices, QWidget* words) { choices.setProperty(Question, QVariant::fromValue(words)); }

void setAsked(QButtonGroup* choices, bool asked) {
  if (choices) choices->setProperty(Asked, asked);
}

void describeFocused(ControlState& control) {
  if (!QAccessible::isActive() || !control.widget) return;
  // Readers hear what stands in a list that is closed neither as its name nor as its value.
  const auto* combo = qobject_cast<const QComboBox*>(control.widget);
  const QString value = combo && !combo->isEditable() ? combo->currentText() : QString();
  QStringList all;
  const bool isChoice = qobject_cast<const QRadioButton*>(control.widget);  // it answers a question
  const QString heading = isChoice ? QString() : textOf(control.heading);
  for (const QString& words : {value, textOf(control.unit), control.description, heading}) {
    if (!words.isEmpty()) all += words;
  }
  const QString text = all.join(QStringLiteral(", "));
  if (control.widget->accessibleDescription() != text) control.widget->setAccessibleDescription(text);
}

void namePage(const DialogState& page) {
  QStringList all;
  const auto isQuestion = [&page](const QWidget* words) {
    return std::ranges::any_of(page.built.controls, [words](const auto& each) {
      const auto* choice = qobject_cast<const QAbstractButton*>(each->widget.data());
      return choice && questionOf(*choice) == words;
    });
  };
  const auto isUnit = [&page](const QWidget* words) {
    return std::ranges::any_of(page.built.controls, [words](const auto& each) { return each->unit == words; });
  };
  for (const auto& control : page.built.controls) {
    const auto* label = control->about.kind == ControlKind::Label ? qobject_cast<QLabel*>(control->widget) : nullptr;
    if (!label || !control->shown || label->buddy() || isQuestion(label) || isUnit(label)) continue;
    if (control->id == HintTextItem) continue;  // the control with the focus says it
    if (!label->text().isEmpty()) all += textOf(control->widget);
  }
  page.widget->setAccessibleName(all.join(u' '));
}

}  // namespace fv
