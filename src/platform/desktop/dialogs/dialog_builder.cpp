#include <QAbstractButton>
#include <QButtonGroup>
#include <QLabel>
#include <algorithm>
#include <string>
#include <utility>

#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/desktop/dialogs/qt_dialog.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

class Builder {
 public:
  Builder(QWidget* parent, ControlHost& host, BuiltControls& built, std::string caption)
      : parent_(parent), host_(host), built_(built), caption_(std::move(caption)) {}

  LayoutNode build(const DialogPart& part) {
    LayoutNode node;
    node.kind = part.kind;
    const QPointer<QWidget> outer = heading_;
    if (part.kind == PartKind::Control) {
      node.control = make(part.control);
      return node;
    }
    if (part.kind == PartKind::Group || part.kind == PartKind::Panel) {
      node.control = make(part.control);
      set_ = nullptr;
      if (part.kind == PartKind::Group) question_ = heading_ = node.control->widget;
    }
    for (const DialogPart& inner : part.parts) node.parts.push_back(build(inner));
    if (part.kind == PartKind::Row || part.kind == PartKind::FieldRow)
      joinLabel(node);
    else
      above_ = nullptr;
    // A sentence between choices begins a new question.
    if (part.parts.size() == 1 && node.parts[0].control && node.parts[0].control->about.kind == ControlKind::Label &&
        node.parts[0].control->id == 0)
      set_ = nullptr;
    heading_ = outer;
    return node;
  }

 private:
  ControlState* make(const ControlDescription& description) {
    if (description.kind == ControlKind::Radio && (!set_ || description.newSet)) {
      set_ = new QButtonGroup(parent_);
      if (question_) setQuestion(*set_, question_);
    }
    built_.controls.push_back(makeControl(description, parent_, host_, set_));
    ControlState& control = *built_.controls.back();
    control.heading = heading_;
    // What stands above choices asks for them, unless something else comes between.
    const bool isWords = description.kind == ControlKind::Label && !description.soft;
    if (isWords || description.kind != ControlKind::Radio) question_ = isWords ? control.widget : nullptr;
    if (QWidget* widget = control.widget) {
      setLook(control);
      widget->setVisible(control.shown);
      widget->setGeometry(0, 0, 0, 0);  // until there is something to show
      // Stacked in the order of the description, a field lies below what stands on it.
      if (QWidget* before = std::exchange(last_, widget)) QWidget::setTabOrder(before, widget);
    }
    return &control;
  }

  static void setLook(ControlState& control) {
    const ControlDescription& about = control.about;
    QWidget& widget = *control.widget;
    if (about.kind == ControlKind::Group || about.bold)
      setTextLook(widget, TypeUse::Heading);
    else if (about.heading)
      setTextLook(widget, TypeUse::PageHeading);
    else if (about.soft)
      setTextLook(widget, TypeUse::Base, Role::TextSoft);
    if (about.kind == ControlKind::Button && about.text.find_first_not_of(" <>?") == about.text.npos)
      widget.setProperty("sign", true);
  }

  // Of a field that stands alone.
  std::string nameAround() const { return heading_ ? spokenText(heading_) : caption_; }

  // The words in front speak for the field behind them: to the keyboard and to screen readers.
  void joinLabel(LayoutNode& row) {
    // By themselves on a line they speak for the one below.
    ControlState* words = std::exchange(above_, nullptr);
    ControlState* field = nullptr;
    ControlState* choice = nullptr;
    for (const LayoutNode& part : row.parts) {
      ControlState* control = part.control;
      if (!control || !control->widget) continue;
      auto* label = qobject_cast<QLabel*>(control->widget.data());
      const bool isField = control->about.kind == ControlKind::Edit || control->about.kind == ControlKind::Combo ||
                           control->about.kind == ControlKind::List;
      const bool isChoice = control->about.kind == ControlKind::Check || control->about.kind == ControlKind::Radio;
      if (isChoice) words = nullptr;  // it speaks for what stands behind it
      if (isField && words) {
        auto* before = static_cast<QLabel*>(words->widget.data());
        before->setBuddy(control->widget);
        showLabelText(*words);
        words = nullptr;
      } else if (isField) {
        control->handle().setName(choice ? spokenText(choice->widget) : nameAround());
      } else if (label && control->about.kind == ControlKind::Label && !control->about.soft) {
        words = control;
      } else if (label && control->about.soft && field) {
        field->unit = label;
      }
      field = isField ? control : nullptr;
      choice = isChoice ? control : nullptr;
    }
    if (row.parts.size() == 1) above_ = words;
  }

  QWidget* parent_;
  ControlHost& host_;
  BuiltControls& built_;
  std::string caption_;
  QButtonGroup* set_ = nullptr;
  QWidget* last_ = nullptr;
  ControlState* above_ = nullptr;
  QPointer<QWidget> heading_;
  QPointer<QWidget> question_;
};

}  // namespace

// The letter of such words presses the button that they stand beside.
static void joinButtons(const BuiltControls& built) {
  for (const auto& words : built.controls) {
    auto* label = words->about.labelOf ? qobject_cast<QLabel*>(words->widget.data()) : nullptr;
    const auto button =
        std::ranges::find(built.controls, words->about.labelOf, [](const auto& each) { return each->id; });
    if (!label || button == built.controls.end()) continue;
    label->setBuddy((*button)->widget);
    showLabelText(*words);
  }
}

BuiltControls buildControls(const DialogDescription& description, QWidget* parent, ControlHost& host) {
  BuiltControls built;
  Builder builder(parent, host, built, description.caption);
  if (!description.picture.empty()) {
    ControlDescription picture;
    picture.kind = ControlKind::Picture;
    picture.id = WizardPictureItem;
    picture.picture = "wizard-" + description.picture;
    picture.stretch = true;
    built.controls.push_back(makeControl(picture, parent, host));
  }
  LayoutNode root;
  root.kind = PartKind::Column;
  for (const DialogPart& part : description.parts) root.parts.push_back(builder.build(part));
  joinButtons(built);
  built.layout = DialogLayout(std::move(root));
  built.layout.setTight(description.kind == DialogKind::WizardPage);
  return built;
}

}  // namespace fv
