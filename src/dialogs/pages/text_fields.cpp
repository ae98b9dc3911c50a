#include "dialogs/pages/text_fields.h"

#include "docfile/doors.h"
#include "docfile/records/field_codes.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/dialog_ids.h"
#include "textedit/caret/typing.h"

namespace fv {

enum Item : int { Entries = 100, UpdateAutomatically = 200 };

static bool openDateAndTime(const Dialog& dialog) {
  const Control list = dialog.item(Entries);
  for (int number = 1; number <= DateFormatCount + TimeFormatCount; ++number) {
    const int code = FieldCodeFromNumber(number);
    list.add(FieldText(nullptr, FieldList::Document, code, FieldMode::Value), code);
  }
  list.select(0);
  dialog.item(UpdateAutomatically).check(1);
  return true;
}

// The names stand in angle brackets where a text shows them.
static bool openDocumentInformation(const Dialog& dialog) {
  using enum FieldKind;
  const Control list = dialog.item(Entries);
  for (const FieldKind kind : {Title, FileName, Author, LastEditTime, RevisionCount, PageCount}) {
    const std::string name = FieldText(nullptr, FieldList::Document, fieldCode(kind), FieldMode::Name);
    list.add(std::string_view(name).substr(1, name.size() - 2), fieldCode(kind));
  }
  list.select(0);
  return true;
}

static void insertChosen(const Dialog& dialog, int id, int notification) {
  if (id == DialogCancel && notification == Clicked) return dialog.close(DialogCancel);
  const bool confirmed =
      (id == DialogOk && notification == Clicked) || (id == Entries && notification == DoubleClicked);
  const Control list = dialog.item(Entries);
  if (!confirmed || list.selected() < 0) return;
  const int code = int(list.data(list.selected()));
  const Control update = dialog.item(UpdateAutomatically);
  const bool asField = !update || update.checked() == 1;
  dialog.close(DialogOk);
  InsertTextField(FieldList::Document, code, asField);
}

void registerTextFieldDialogs() {
  registerDialogs({DialogId::DateAndTime}, {.opening = openDateAndTime, .command = insertChosen});
  registerDialogs({DialogId::DocumentInformation}, {.opening = openDocumentInformation, .command = insertChosen});
}

}  // namespace fv
