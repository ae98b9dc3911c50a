// Dialogs, property sheets and wizards. A description becomes a window; what happens in it goes to one listener.
// Handles are light and stay safe when the dialog is gone.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"
#include "platform/dialog_description.h"

namespace fv {

class Window;
struct MouseEvent;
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

  // Ends the dialog once the present handler has returned; from then on nothing reaches its listener but closed. A
  // dialog that ends while it opens is never seen.
  void close(int result) const;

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
  friend class Sheet;
  std::weak_ptr<DialogState> state_;
};

enum class ScrollStep { LineUp, LineDown, PageUp, PageDown, Track, End };

class DialogListener {
 public:
  virtual ~DialogListener() = default;

  // The first event. True: the focus goes to the first control that takes it; false: it stays where this call put it.
  virtual bool opening(Dialog) { return true; }
  virtual void command(Dialog, int /*id*/, int /*notification*/) {}
  // To a page of a sheet. 0 goes on. PageLeft, PageApply and PageFinish are refused by any other answer; PageNext and
  // PageBack take the number of another page, and -1 stays.
  virtual int page(Dialog, int /*notification*/) { return 0; }
  // The arrows beside an edit, or the up and down keys in it: nothing has changed yet. 0: the arrows were let go.
  virtual void step(Dialog, int /*id*/, int /*steps*/) {}
  virtual void scroll(Dialog, int /*id*/, ScrollStep, int /*position*/) {}
  // An area of the program's own; the surface begins at its top left corner.
  virtual void paint(Dialog, int /*id*/, Surface&) {}
  // In pixels of the dialog. True: the event goes no further.
  virtual bool mouse(Dialog, const MouseEvent&) { return false; }
  virtual void timer(Dialog, int /*number*/) {}
  // The last event.
  virtual void closed(Dialog) {}
};

// Runs until the dialog is closed; the value given to close.
int runDialog(const Window& owner, const DialogDescription& description, DialogListener& listener);
Dialog createDialog(const Window& owner, const DialogDescription& description, DialogListener& listener);
// Fills an area of another dialog and ends with it.
Dialog createDialogIn(Dialog parent, int area, const DialogDescription& description, DialogListener& listener);

enum SheetButton : unsigned { SheetBack = 1, SheetNext = 2, SheetFinish = 4, SheetOk = 8, SheetCancel = 16 };

// The window round the pages of a property sheet or wizard.
class Sheet {
 public:
  explicit Sheet(Dialog window = {}) : window_(std::move(window)) {}
  explicit operator bool() const { return bool(window_); }

  Dialog page() const;                      // the one on show
  Dialog pageById(int id) const;            // none while it has not been shown
  void setButtons(unsigned buttons) const;  // of a wizard
  void press(SheetButton button) const;     // after the present handler has returned

 private:
  Dialog window_;
};

struct SheetRequest {
  std::string caption;  // of a property sheet; a wizard shows the captions of its pages
  bool wizard = false;
  std::vector<int> pages;
  int start = 0;  // number of the first page shown; else the first of the row
  std::function<DialogDescription(int page)> describe;
  std::function<void(int page)> creating;  // before the first event of a page, which is made when first shown
};

// DialogOk after OK or Finish, DialogCancel else.
int runSheet(const Window& owner, const SheetRequest& request, DialogListener& listener);

}  // namespace fv
