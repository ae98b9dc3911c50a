#include "dialogs/formatting/custom_kern.h"

#include "frame/dialog_kit/dialog_registry.h"
#include "shared/attribute_ids.h"
#include "shared/dialog_ids.h"
#include "shared/unit_fields.h"
#include "textedit/caret/caret_moves.h"

namespace fv {

static constexpr int KernField = 211;

static bool openCustomKern(const Dialog& dialog) {
  static constexpr int First = -2, Last = 20, Step = 2;
  const Control field = dialog.item(KernField);
  for (int value = First; value <= Last; value += Step) {
    field.add(FormatUnitValue(AttributeId::LetterSpacing, Axis::Single, value), value);
  }
  field.setText(FormatUnitValue(AttributeId::LetterSpacing, Axis::Single, pairKerning().value_or(0)));
  return true;
}

static void takeCustomKern(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked || (id != DialogOk && id != DialogCancel)) return;
  if (id == DialogCancel) return dialog.close(DialogCancel);
  const std::optional<int> value = GetUnitEditValue(dialog, KernField, Axis::Single, AttributeId::LetterSpacing);
  if (!value) return;  // the user was told
  dialog.close(DialogOk);
  setPairKerning(*value);
}

void registerCustomKern() {
  registerDialogs({DialogId::CustomKern}, {.opening = openCustomKern, .command = takeCustomKern});
}

}  // namespace fv
