#include "dialogs/formatting/typeface_choice.h"

#include "frame/dialog_kit/list_items.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr int FontsOfAFace = 4;  // its styles

void listTypefaces(const Control& list, std::int16_t font) {
  listFonts(list, FontsListed::Available);
  list.insert(0, LoadStringRes(StringId::Auto), FontOfParagraph);
  list.select(0);
  for (int i = 1; font >= 0 && i < list.count(); ++i) {
    if (list.data(i) == font / FontsOfAFace) list.select(i);
  }
}

std::int16_t chosenTypeface(const Control& list) {
  const std::int64_t face = list.selected() < 0 ? FontOfParagraph : list.data(list.selected());
  return std::int16_t(face < 0 ? face : face * FontsOfAFace);
}

}  // namespace fv
