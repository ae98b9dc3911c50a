/*
 * Answers requests for dialogs by number, which arrive through the functions that connectDialogs
 * puts into the hub. A request looks up the description, settles the owner window and asks whether
 * a handler is registered for it. If so, the window is made and either run until it ends or left
 * open beside the program; if not, a message box names the dialog as not available.
 */
#include "frame/dialog_kit/dialogs.h"

#include <utility>

#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/property_sheets.h"
#include "platform/desktop/windows/menu.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_texts.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static Window ownerOr(const Window& owner) {
  if (owner) return owner;
  const Window active = activeWindow();
  return active ? active : mainWindow();
}

// Turns "E&xit" into "Exit" and "A && B" into "A & B". A mark at the very end has nothing to mark
// and stays.
static std::string withoutLetterMarks(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '&' && i + 1 < text.size()) ++i;  // a doubled one stands for itself
    plain += text[i];
  }
  return plain;
}

void sayNotAvailable(std::string_view name, const Window& owner) {
  std::string plain = withoutLetterMarks(menuLabel(name));
  if (plain.ends_with("...")) plain.resize(plain.size() - 3);
  ShowMessageBox(plain + std::string(LoadStringRes(StringId::NotAvailableSuffix)), BoxOk | BoxInformation, {}, owner);
}

// A dialog that nobody serves would only pretend to do something.
static bool isServed(const DialogDescription& description, const Window& owner) {
  if (isDialogRegistered(preparedDescriptor(description.id))) return true;
  prepareDescriptor(0);
  sayNotAvailable(description.caption.empty() ? description.name : description.caption, owner);
  return false;
}

// Gives -1 for a number without a description, but DialogCancel for a dialog that is not served,
// which callers see as one that was cancelled.
static int runModal(const Window& wanted, int dialog) {
  const DialogDescription description = describeDialog(dialog);
  if (description.id == 0) return -1;
  const Window owner = ownerOr(wanted);
  if (!isServed(description, owner)) return DialogCancel;
  const PointerForUser pointer;
  const bool modalBefore = std::exchange(programState().modalFrameMode, true);
  const int result = runDialog(owner, description, registeredDialogs());
  // The former value rather than false, since this dialog may have been run from another that is
  // still open.
  programState().modalFrameMode = modalBefore;
  return result;
}

static Dialog createModeless(const Window& wanted, int dialog) {
  const DialogDescription description = describeDialog(dialog);
  const Window owner = ownerOr(wanted);
  if (description.id == 0 || !isServed(description, owner)) return {};
  return createDialog(owner, description, registeredDialogs());
}

void connectDialogs(ProgramHub& hub) {
  hub.getDialogDescriptor = prepareDescriptor;
  hub.runModalDialog = runModal;
  hub.createModelessDialog = createModeless;
  hub.runPropertySheet = runSheetByNumber;
}

}  // namespace fv
