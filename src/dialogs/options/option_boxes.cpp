#include "dialogs/options/option_boxes.h"

#include <algorithm>

#include "shared/dialog_items.h"

namespace fv {

void showOptions(const Dialog& page, std::span<const OptionBox> boxes) {
  for (const OptionBox& box : boxes) {
    const bool on = viewWords().*box.word & box.bits;
    page.item(box.item).check(on != box.inverse);
  }
}

bool keepOption(const Dialog& page, const OptionBox& box) {
  std::uint32_t& word = viewWords().*box.word;
  const std::uint32_t before = word;
  const bool on = (page.item(box.item).checked() == 1) != box.inverse;
  word = on ? word | box.bits : word & ~box.bits;
  return word != before;
}

void keepOptions(const Dialog& page, std::span<const OptionBox> boxes) {
  for (const OptionBox& box : boxes) keepOption(page, box);
}

int numberIn(const Dialog& page, int item, int least, int greatest) {
  return std::clamp(DlgGetItemInt(page, item).value_or(0), least, greatest);
}

void enableBeside(const Dialog& page, int box, int field) { page.item(field).enable(page.item(box).checked() == 1); }

void enterBeside(const Dialog& page, int box, int field) {
  enableBeside(page, box, field);
  if (page.item(box).checked() == 1) DlgSelectEditText(page, field);
}

}  // namespace fv
