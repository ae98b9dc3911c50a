#include "writing/addresses/field_management.h"

#include <vector>

#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/dialogs/default_button.h"
#include "shared/dialog_ids.h"
#include "writing/addresses/record_browser.h"
#include "writing/addresses/shown_fields.h"

namespace fv {

namespace {

enum Item { Name = 40, Fields = 50, Modify = 60, Add = 61, Delete = 62, MoveUp = 63, MoveDown = 64 };

// What the user changes stays here until OK.
struct Editing {
  std::vector<FieldChange> fields;
};

class FieldDialog {
 public:
  explicit FieldDialog(const Dialog& dialog)
      : dialog_(dialog), list_(dialog.item(Fields)), fields_(dialogState<Editing>(dialog).fields) {}

  void open() {
    const std::vector<std::string>& names = listAtHand().fields;
    for (std::size_t i = 0; i < names.size(); ++i) fields_.push_back({names[i], i});
    fill(-1);
    dialog_.item(Name).focus();
    showButtons();
  }

  void command(int id, int notification) {
    if (id == Fields && notification == Chosen) {
      const QuietDialog quiet(dialog_);
      dialog_.item(Name).setText(list_.entry(chosen()));
    }
    if (notification == Clicked) click(id);
    if (dialog_) showButtons();
  }

 private:
  int chosen() const { return list_.selected(); }
  std::string name() const {  // without blanks around it
    std::string text = dialog_.item(Name).text();
    text.erase(text.find_last_not_of(" \t") + 1);
    return text.erase(0, text.find_first_not_of(" \t"));
  }

  void click(int id) {
    const int place = chosen();
    switch (id) {
      case Modify:
        fields_[std::size_t(place)].name = name();
        return take(place);
      case Add:
        fields_.insert(fields_.begin() + (place + 1), {name(), {}});
        return take(place + 1);
      case Delete:
        fields_.erase(fields_.begin() + place);
        return fill(-1);
      case MoveUp:
        return move(place, place - 1);
      case MoveDown:
        return move(place, place + 1);
      case DialogOk:
        RestructureFields(listAtHand(), fields_);
        renumberAddressFields(addressesAtHand().list, fields_);
        return dialog_.close(DialogOk);
      case DialogCancel:
        return dialog_.close(DialogCancel);
    }
  }
  void take(int place) {
    fill(place);
    const QuietDialog quiet(dialog_);
    dialog_.item(Name).setText("");
    dialog_.item(Name).focus();
  }
  void move(int from, int to) {
    std::swap(fields_[std::size_t(from)], fields_[std::size_t(to)]);
    fill(to);
  }
  void fill(int selected) {
    const QuietDialog quiet(dialog_);
    list_.clear();
    for (const FieldChange& field : fields_) list_.add(field.name);
    list_.select(selected);
  }

  void showButtons() {
    const int place = chosen(), count = list_.count();
    const bool isNew = !name().empty() && list_.find(name()) < 0;
    dialog_.item(Modify).enable(isNew && place >= 0);
    dialog_.item(Add).enable(isNew);
    dialog_.item(Delete).enable(place >= 0);
    dialog_.item(MoveUp).enable(place > 0);
    dialog_.item(MoveDown).enable(place >= 0 && place + 1 < count);
    makeDefault(dialog_.item(isNew && place >= 0 ? int(Modify) : isNew ? int(Add) : int(DialogOk)));
  }

  Dialog dialog_;
  Control list_;
  std::vector<FieldChange>& fields_;
};

}  // namespace

void registerFieldManagement() {
  registerDialogs({DialogId::FieldManagement},
                  {.opening =
                       [](const Dialog& dialog) {
                         FieldDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { FieldDialog(dialog).command(id, notification); }});
}

}  // namespace fv
