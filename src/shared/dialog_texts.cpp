#include "shared/dialog_texts.h"

#include "shared/resource_tables.h"

namespace fv {

DialogDescription describeDialog(int dialog) {
  DialogDescription description;
  std::string error;
  if (const TextRow* row = findDialogText(dialog)) readDialogDescription(row->text, description, error);
  return description;
}

}  // namespace fv
