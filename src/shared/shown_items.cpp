#include "shared/shown_items.h"

#include <algorithm>

namespace fv {

static std::string contentOf(const Control& item) {
  const bool ticked = item.kind() == ControlKind::Check || item.kind() == ControlKind::Radio;
  return ticked ? std::to_string(item.checked()) : item.text();
}

void ShownItems::note(const Dialog& dialog) {
  texts_.clear();
  for (const Control& item : dialog.items()) texts_.emplace_back(item.id(), contentOf(item));
}

bool ShownItems::changed(const Dialog& dialog, int id) const {
  const auto found = std::ranges::find(texts_, id, &std::pair<int, std::string>::first);
  return found == texts_.end() || found->second != contentOf(dialog.item(id));
}

}  // namespace fv
