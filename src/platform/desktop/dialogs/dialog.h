// Dialogs. A description becomes a window; what happens in it goes to one listener.
// Handles are light and stay safe when the dialog is gone.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/dialogs/control.h"
#include "platform/desktop/dialogs/dialog_description.h"
#include "platform/desktop/windows/events.h"
#include "platform/desktop/windows/pointer.h"
#include "platform/desktop/windows/window.h"

namespace fv {

struct DialogState;
class Sheet;

enum DialogResult : int { DialogOk = 1, DialogCancel = 2 };

class Dialog {
 public:
  Dialog() = default;
  explicit Dialog(std::weak_ptr<DialogState> state) : state_(std::move(state)) {}

  explicit operator bool() const { return !state_.expired(); }
  friend bool operator==(const Dialog& a, const Dialog& b) { return a.state_.lock() == b.state_.lock(); }

  int id() const;
  Control item(int id) const;  // -1 and 65535 are one number
  std::vector<Control> items() const;
  Control focusItem() const;

  std::string caption() const;
  void setCaption(std::string_view caption) const;
  bool isModal() const;
  bool isVisible() const;
  void activate() const;
  Window window() const;  // the frame it stands in, to own boxes and further dialogs

  // Ends the dialog once the present handler has returned; from then on nothing reaches its listener but closed. A
  // dialog that ends while it opens is never seen.
  void close(int result) const;
  void fit() const;  // gives up the room of controls that were hidden

  // A command as if it came from the control: sent at once, or posted and run after the present handler has returned.
  void send(int id, int notification = Clicked) const;
  void post(int id, int notification = Clicked) const;

  // Radio buttons by their numbers: checks one and unchecks the others from first to last.
  void checkRadio(int first, int last, int id) const;
  int checkedRadio(int first, int last) const;  // 0: none

  void startTimer(int number, int milliseconds) const;
  void stopTimer(int number) const;

  Sheet sheet() const;

 private:
  friend struct DialogState;
  std::weak_ptr<DialogState> state_;
};

enum class ScrollStep { LineUp, LineDown, PageUp, PageDown, Track, End };

struct ControlHelp {
  std::string name;
  std::string text;  // empty: there is nothing to show
};

class DialogListener {
 public:
  virtual ~DialogListener() = default;

  // The first event. True: the focus goes to the first control that takes it; false: it stays where this call put it.
  virtual bool opening(Dialog) { return true; }
  // Enter and Escape come as clicks on DialogOk and DialogCancel where no button stands for them. These two close the
  // dialog of a listener without commands of its own.
  virtual void command(Dialog dialog, int id, int notification) {
    if (notification == Clicked && (id == DialogOk || id == DialogCancel)) dialog.close(id);
  }
  // To a page of a sheet. 0 goes on. PageLeft, PageApply and PageFinish are refused by any other answer; PageNext and
  // PageBack take the number of another page, and -1 stays.
  virtual int page(Dialog, int /*notification*/) { return 0; }
  // The arrows beside an edit, by their own number, or the up and down keys in it: nothing has changed yet. 0: they
  // were let go. False: the number in the field moves by one.
  virtual bool step(Dialog, int /*id*/, int /*steps*/) { return false; }
  virtual void scroll(Dialog, int /*id*/, ScrollStep, int /*position*/) {}
  // An area of the program's own; the surface begins at its top left corner.
  virtual void paint(Dialog, int /*id*/, Surface&) {}
  // In pixels of the dialog. Over controls only moves come; true keeps them from the control.
  virtual bool mouse(Dialog, const MouseEvent&) { return false; }
  virtual void timer(Dialog, int /*number*/) {}
  // A right click asks what a control is for. It is told by the words on it, in front of it and above its group, as far
  // as there are any.
  virtual ControlHelp help(Dialog, const std::vector<std::string>& /*words*/) { return {}; }
  // The last event.
  virtual void closed(Dialog) {}
};

// Runs until the dialog is closed; the value given to close.
int runDialog(const Window& owner, const DialogDescription& description, DialogListener& listener);
Dialog createDialog(const Window& owner, const DialogDescription& description, DialogListener& listener);
// The same, but nothing else of the program takes input while it is open: for work that goes on behind it. The window
// keeps its listener.
Dialog createBlockingDialog(const Window& owner, const DialogDescription& description,
                            std::shared_ptr<DialogListener> listener);
// These fill an area of a dialog and end with it.
Dialog createDialogIn(const Dialog& parent, int area, const DialogDescription& description, DialogListener& listener);
Canvas createCanvasIn(const Dialog& parent, int area, CanvasHandlers handlers);

}  // namespace fv
