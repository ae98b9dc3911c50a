// What each dialog does, by its number: the handlers that the folders register, and what the program keeps of the
// dialogs that are open.
#pragma once

#include <functional>
#include <initializer_list>

#include "platform/desktop/dialogs/dialog.h"
#include "shared/session.h"

namespace fv {

enum class DialogId : int;

// An empty slot leaves its event to the dialog: OK and Cancel then close it.
struct DialogHandlers {
  std::function<bool(Dialog dialog)> opening;  // false: the focus stands where the handler put it
  std::function<void(Dialog dialog, int id, int notification)> command;
  std::function<int(Dialog page, int notification)> page;  // of a sheet; answers as in DialogListener
  std::function<bool(Dialog dialog, int id, int steps)> step;
  std::function<void(Dialog dialog, int id, ScrollStep step, int position)> scroll;
  std::function<void(Dialog dialog, int id, Surface& surface)> paint;
  std::function<bool(Dialog dialog, const MouseEvent& event)> mouse;
  std::function<void(Dialog dialog, int number)> timer;
  std::function<void(Dialog dialog)> closed;
};

// Dialogs that share handlers tell each other apart by Dialog::id.
void registerDialogs(std::initializer_list<DialogId> dialogs, const DialogHandlers& handlers);
bool isDialogRegistered(int dialog);

struct WizardPageFlags {
  enum : unsigned {
    First = 1,       // of a wizard: no way back
    Last = 2,        // of a wizard: Finish in the place of Next
    MayFinish = 16,  // Finish beside Next: all further pages keep what they propose
  };
};

struct DialogDescriptor {
  int id = 0;  // the row in force; a dialog may run with that of another
  int helpTopic = 0;
  unsigned pageFlags = 0;
  DialogHandlers handlers;
  Dialog dialog;
  PartStore state;
  bool quiet = false;
};

// The next dialog that opens gets this row; without the call, its own.
void prepareDescriptor(int dialog);
int preparedDescriptor(int dialog);  // the row that this one would get
bool hasOpenDialog();
DialogDescriptor* descriptorOf(const Dialog& dialog);  // none: not open

// What an open dialog remembers: begins as its type does, and is gone with the dialog.
template <class State>
State& dialogState(const Dialog& dialog) {
  return descriptorOf(dialog)->state.part<State>();
}

// Meanwhile the program fills the fields of a dialog: its handlers hear of no change.
class QuietDialog {
 public:
  explicit QuietDialog(const Dialog& dialog);
  ~QuietDialog();
  QuietDialog(const QuietDialog&) = delete;
  QuietDialog& operator=(const QuietDialog&) = delete;

 private:
  Dialog dialog_;
  bool before_ = false;
};

// Hears every dialog and page, and hands each event to the handlers of its row.
DialogListener& registeredDialogs();

}  // namespace fv
