#include "writing/addresses/merge_and_print.h"

#include "docfile/addresses/address_list_files.h"
#include "docfile/addresses/address_lists.h"
#include "docfile/pages/field_texts.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/publication.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/value_scope.h"
#include "writing/addresses/record_browser.h"
#include "writing/addresses/shown_fields.h"

namespace fv {

namespace {

enum Item { ViewAndPrint = 11, Ignore = 11, Count = 40, Details = 60, DetailsOfAddress = 61 };

int addressCount() { return int(usersAddressList().records.size()); }

void closeWith(const Dialog& dialog, int id, int notification) {
  if (notification == Clicked) dialog.close(id);
}

bool welcome(const Dialog& dialog) {
  DlgSetItemInt(dialog, Count, addressCount());
  for (const int id : {int(DialogOk), int(ViewAndPrint)}) dialog.item(id).enable(addressCount() > 0);
  dialog.item(addressCount() > 0 ? DialogOk : DialogCancel).focus();
  return false;
}

// ---- Each address before it is printed

void showAddress(const Dialog& dialog) {
  const int record = mergeRun().record;
  addressesAtHand() = {UserAddressList, record};
  RecordBrowser(dialog).show();
  dialog.item(Details).setText(fillPattern(dialog.item(DetailsOfAddress).text(), {record + 1}));
}

bool openAddress(const Dialog& dialog) {
  showAddress(dialog);
  dialog.item(DialogOk).focus();
  return false;
}

// The print job goes on with the record that is shown at the end, or ends behind the last one.
void answer(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == DialogOk) return dialog.close(DialogOk);
  if (id != Ignore && id != DialogCancel) return;
  const int next = id == Ignore ? mergeRun().record + 1 : addressCount();
  showMergeRecord(*openPublication(), next);
  if (next < addressCount()) {
    showAddress(dialog);
  } else {
    dialog.close(DialogCancel);
  }
}

}  // namespace

void registerMergeAndPrint() {
  registerDialogs({DialogId::MergeAndPrint}, {.opening = welcome, .command = closeWith});
  registerDialogs(
      {DialogId::MergeRecords},
      {.opening = openAddress, .command = answer, .scroll = [](const Dialog& dialog, int, ScrollStep, int position) {
         RecordBrowser(dialog).scrollTo(position);
       }});
}

// A letter that was written for another list may need what this one doesn't have.
static bool userAcceptsFields() {
  std::string list;
  for (const std::string& name : fieldsNotInList()) list += (list.empty() ? "" : ", ") + name;
  return list.empty() || ShowMessageBox(formatText(StringId::FieldsNotInList, {list}),
                                        BoxYesNo | BoxQuestion | BoxSecondDefault) == BoxAnswer::Yes;
}

void mergeAndPrint() {
  if (!userAcceptsFields()) return;
  const int answer = RunModalDialog({}, DialogId::MergeAndPrint);
  if (answer != DialogOk && answer != ViewAndPrint) return;
  const ValueScope merging(mergeRun(), {.on = true, .asks = answer == ViewAndPrint});
  DispatchMenuCommand(CommandId::Print);
}

}  // namespace fv
