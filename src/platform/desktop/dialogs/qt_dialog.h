// What stands behind a Dialog: the widget that holds its controls, and the road of its events to the listener.
#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <vector>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/qt_dialog_layout.h"

namespace fv {

struct SheetState;

// The controls of a description, made on a widget.
struct BuiltControls {
  std::vector<std::shared_ptr<ControlState>> controls;  // in the order of the tab key
  DialogLayout layout;
};
BuiltControls buildControls(const DialogDescription& description, QWidget* parent, ControlHost& host);

struct DialogState : ControlHost, std::enable_shared_from_this<DialogState> {
  DialogState(const DialogDescription& description, DialogListener& listener, QWidget* parent);
  ~DialogState() override;

  DialogDescription about;  // without its parts
  DialogListener& listener;
  QPointer<QWidget> widget;  // holds the controls; fills a frame, a sheet or an area
  BuiltControls built;
  std::weak_ptr<SheetState> sheet;

  bool inArea = false;  // of another dialog, which gives it its size
  bool opened = false;  // the listener has had its first event
  bool ended = false;   // close was called: the listener hears no more
  bool shrinks = false;
  int result = 0;
  std::function<void()> end;      // what close does beyond this
  std::function<void()> arrange;  // places the controls anew
  std::function<void()> captionChanged;
  std::vector<std::shared_ptr<DialogState>> inner;  // in areas of this one

  static std::shared_ptr<DialogState> of(const Dialog& dialog);

  std::shared_ptr<ControlState> find(int id) const;
  void explain(const QWidget& part, QPoint screen);  // of one of its controls, or beside them
  void open();                                       // first event, then the focus
  void focusFirst();
  void close(int value);
  void finish();  // last event

  // To the listener, unless it must not hear it any more.
  template <typename Call>
  void tell(Call&& call) {
    if (!opened || ended) return;
    const auto self = shared_from_this();
    call(Dialog(weak_from_this()));
  }

  void notified(ControlState& control, int notification) override;
  bool stepped(ControlState& control, int steps) override;
  void scrolled(ControlState& control, ScrollStep step, int position) override;
  void paintArea(ControlState& control, Surface& surface) override;
  void clickOn(int id) override;
  void sizeChanged() override;
  void shownChanged(ControlState& control) override;
};

// A window of the desktop's round a dialog or a sheet.
class DialogFrame : public QDialog {
 public:
  DialogFrame(const Window& owner, bool modal);

  std::function<void()> accepted;   // Enter, where no control took it
  std::function<void()> cancelled;  // Escape and the close button
  std::function<void()> help;
  std::function<void(const QWidget& part, QPoint screen)> explain;
  std::function<void()> resized;             // by the user
  std::shared_ptr<DialogListener> listener;  // where nobody else keeps it
  std::shared_ptr<DialogState> holds;        // without a wait that does

  // Over the owner, wholly on its screen.
  void showCentered(const Window& owner);

 protected:
  bool event(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void reject() override { cancelled(); }
};

// Where a script stands in for the user, it works on the dialog that has just opened. What it leaves open is cancelled.
void answerDialog(const std::shared_ptr<DialogState>& dialog, const std::function<void()>& cancel);

// What the button with the focus, else the default button does for the return key.
bool pressDefault(QWidget& frame);

}  // namespace fv
