// What stands behind a Control: a widget, its description, and whoever hears of it.
#pragma once

#include <QPointer>
#include <QWidget>

#include "platform/desktop/dialogs/control.h"
#include "platform/desktop/dialogs/dialog_description.h"
#include "platform/desktop/windows/events.h"

class QButtonGroup;
class QLineEdit;
class QPainter;
class QStandardItemModel;

namespace fv {

enum class ScrollStep;  // in dialog.h

class ControlHost {
 public:
  virtual ~ControlHost() = default;
  virtual void notified(ControlState& control, int notification) = 0;
  virtual bool stepped(ControlState&, int /*steps*/) { return false; }
  virtual void scrolled(ControlState&, ScrollStep, int /*position*/) {}
  virtual void paintArea(ControlState&, Surface&) {}
  virtual void clickOn(int /*id*/) {}  // a label speaks for another control
  virtual void sizeChanged() {}        // another text needs another place
  virtual void shownChanged(ControlState& control) = 0;
  virtual bool keyPressed(ControlState&, const KeyEvent&) { return false; }
};

struct ControlState : std::enable_shared_from_this<ControlState> {
  ControlDescription about;
  ControlHost* host = nullptr;
  QPointer<QWidget> widget;  // none for words that are never shown
  int id = 0;
  std::string text;  // of labels and pictures, as given
  // For screen readers.
  QString description;
  QPointer<QWidget> unit;     // behind it
  QPointer<QWidget> heading;  // of its group
  bool shown = true;
  bool quiet = false;  // the program changes something: nothing is reported
  std::function<void(Surface&, const EntryPaint&)> paintEntry;
  std::function<void(int index)> watchEntry;
  Control::Stepper stepper;

  ~ControlState();
  static std::shared_ptr<ControlState> of(const Control& control) { return control.state_.lock(); }
  Control handle() { return Control(weak_from_this()); }
  void setId(int number);
  void report(int notification);  // unless the program itself made the change
  void step(int steps);

  QLineEdit* line() const;              // of edits with one line and of combos with a field
  QStandardItemModel* entries() const;  // of lists and combos
};

// While the program itself changes a control, nothing is reported.
class Quiet {
 public:
  explicit Quiet(ControlState& control) : control_(control), before_(std::exchange(control.quiet, true)) {}
  ~Quiet() { control_.quiet = before_; }
  Quiet(const Quiet&) = delete;
  Quiet& operator=(const Quiet&) = delete;

 private:
  ControlState& control_;
  bool before_;
};

// None when there is no such control, or it is of another kind.
template <typename Widget>
Widget* widgetAs(const std::shared_ptr<ControlState>& control) {
  return control ? qobject_cast<Widget*>(control->widget.data()) : nullptr;
}

// Makes the widget; the parent owns it, the state the description. Radio buttons join the set that is given.
std::shared_ptr<ControlState> makeControl(const ControlDescription& description, QWidget* parent, ControlHost& host,
                                          QButtonGroup* set = nullptr);
void showLabelText(ControlState& control);
QRect insideOf(const ControlState& area);  // within its edge

// The program paints on a picture of its own, which is then laid on the widget.
void paintThrough(QPainter& painter, const QRect& place, const std::function<void(Surface&)>& paint);

}  // namespace fv
