#include "writing/addresses/edit_address_list.h"

#include <algorithm>

#include "docfile/addresses/address_list_files.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/publication.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/addresses/record_browser.h"

namespace fv {

namespace {

enum Item {
  BehindValues = 47,  // takes the focus when the user goes on from the last row
  Delete = 62,
  New = 64,
  Fields = 65,
  Options = 66,
  Find = 67,
  First = 71,
  Previous = 72,
  Next = 73,
  Last = 74,
  Counter = 75,
};

class EditDialog {
 public:
  explicit EditDialog(const Dialog& dialog) : dialog_(dialog), browser_(dialog) {}

  void open() {
    const bool ofPublication = addressesAtHand().list != UserAddressList;
    for (const int id : {int(Fields), int(Options)}) dialog_.item(id).show(ofPublication);
    std::string caption = dialog_.caption() + GetPathFileName(listAtHand().file);
    if (caption.ends_with(" - ")) caption.resize(caption.size() - 3);
    dialog_.setCaption(caption);
    goTo(0);
    if (listAtHand().fields.empty()) dialog_.post(Fields);
  }

  void command(int id, int notification) {
    if (id == BehindValues && notification == Focused) return goOn();
    browser_.command(id, notification);
    if (notification == Clicked) click(id);
  }

 private:
  void click(int id) {
    const int record = addressesAtHand().record;
    switch (id) {
      case New:
        return add();
      case Delete:
        return remove();
      case First:
        return show(0);
      case Previous:
        return show(record - 1);
      case Next:
        return show(record + 1);
      case Last:
        return show(browser_.recordCount() - 1);
      case Find:
      case Counter:
        return run(DialogId::FindAddress);
      case Fields:
        run(DialogId::FieldManagement);
        return browser_.focusRow(0);
      case Options:
        return run(DialogId::AddressListOptions);
      case DialogOk:
        browser_.store();
        return dialog_.close(DialogOk);
      case DialogCancel:  // gives up what is being typed, not the address
        browser_.forget();
        return dialog_.close(DialogCancel);
    }
  }

  // A list takes hours to enter, and this dialog may stay open all the time. What keeps its file from being written is
  // told when the dialog ends.
  void keep() {
    AddressList& list = listAtHand();
    if (addressesAtHand().list == UserAddressList && list.isChanged && !list.file.empty())
      SaveAddressListFile(list, list.file);
  }

  void show(int record) {
    browser_.goTo(record);
    keep();
    const int shown = addressesAtHand().record, count = browser_.recordCount();
    dialog_.item(Counter).setText(formatText(StringId::PageOfPages, {shown + 1, count}));
    for (const int id : {int(First), int(Previous)}) dialog_.item(id).enable(shown > 0);
    for (const int id : {int(Next), int(Last)}) dialog_.item(id).enable(shown + 1 < count);
    for (const int id : {int(Find), int(Counter)}) dialog_.item(id).enable(count > 1);
  }
  void goTo(int record) {
    show(record);
    browser_.focusRow(0);
  }
  void goOn() {
    if (browser_.scrollOn()) return browser_.focusRow(RecordRows().count - 1);
    goTo(addressesAtHand().record + 1);
  }

  void add() {
    browser_.store();
    const int place = addressesAtHand().record + 1;
    if (InsertRecord(listAtHand(), std::size_t(place))) return goTo(place);
    ShowMessageBox(formatText(StringId::AddressListIsFull, {int(AddressList::MostRecords)}), BoxOk | BoxInformation, {},
                   dialog_.window());
  }
  void remove() {
    browser_.forget();
    AddressList& list = listAtHand();
    const int record = addressesAtHand().record;
    DeleteRecord(list, std::size_t(record));
    list.isChanged = true;
    if (list.records.empty()) InsertRecord(list, 0);
    show(record);
  }
  void run(DialogId id) {
    browser_.store();
    RunModalDialog(dialog_.window(), id);
    show(addressesAtHand().record);
  }

  Dialog dialog_;
  RecordBrowser browser_;
};

}  // namespace

void registerAddressEditing() {
  registerDialogs(
      {DialogId::EditAddressList},
      {.opening =
           [](const Dialog& dialog) {
             EditDialog(dialog).open();
             return false;  // the focus is in its place
           },
       .command = [](const Dialog& dialog, int id, int notification) { EditDialog(dialog).command(id, notification); },
       .scroll = [](const Dialog& dialog, int, ScrollStep,
                    int position) { RecordBrowser(dialog).scrollTo(position); }});
}

bool editAddressList(int number) {
  addressesAtHand() = {.list = number};
  AddressList& list = listAtHand();
  const AddressList before = list;
  if (list.records.empty()) InsertRecord(list, 0);
  RunModalDialog({}, DialogId::EditAddressList);
  std::erase_if(list.records, isBlankRecord);  // New was pressed, and nothing entered
  return !list.hasValuesOf(before);
}

}  // namespace fv
