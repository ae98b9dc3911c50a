#include "writing/addresses/find_address.h"

#include "frame/dialog_kit/dialog_registry.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "writing/addresses/record_browser.h"

namespace fv {

namespace {

enum Item { GoTo = 41, ByField = 42, Number = 45, Fields = 50, Values = 51 };

class FindDialog {
 public:
  explicit FindDialog(const Dialog& dialog) : dialog_(dialog), list_(listAtHand()) {}

  void open() {
    const Control fields = dialog_.item(Fields);
    for (const std::string& name : list_.fields) fields.add(fieldDisplayName(name));
    fields.select(0);
    fillValues();
    DlgSetItemInt(dialog_, Number, addressesAtHand().record + 1);
    DlgSelectEditText(dialog_, Number);
    showButtons();
  }

  void command(int id, int notification) {
    if (id == Fields && notification == Chosen) fillValues();
    if (notification == Clicked && id == DialogCancel) return dialog_.close(DialogCancel);
    if (id == DialogOk || (id == Values && notification == DoubleClicked)) {
      addressesAtHand().record = found();
      return dialog_.close(DialogOk);
    }
    showButtons();
  }

 private:
  bool goesTo() const { return dialog_.item(GoTo).checked(); }
  // From 0; -1: none yet.
  int found() const {
    if (goesTo()) {
      const int number = DlgGetItemInt(dialog_, Number).value_or(0);
      return number > 0 && number <= int(list_.records.size()) ? number - 1 : -1;
    }
    const Control values = dialog_.item(Values);
    return values.selected() < 0 ? -1 : int(values.data(values.selected()));
  }

  void fillValues() {
    const Control values = dialog_.item(Values);
    const int field = dialog_.item(Fields).selected();
    values.clear();
    for (std::size_t i = 0; field >= 0 && i < list_.records.size(); ++i) {
      const std::string& value = list_.records[i][std::size_t(field)];
      if (!value.empty()) values.add(value, std::int64_t(i));
    }
  }

  void showButtons() {
    dialog_.item(Number).enable(goesTo());
    for (const int id : {int(Fields), int(Values)}) dialog_.item(id).enable(!goesTo());
    dialog_.item(DialogOk).enable(found() >= 0);
  }

  Dialog dialog_;
  AddressList& list_;
};

}  // namespace

void registerFindAddress() {
  registerDialogs({DialogId::FindAddress},
                  {.opening =
                       [](const Dialog& dialog) {
                         FindDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { FindDialog(dialog).command(id, notification); }});
}

}  // namespace fv
