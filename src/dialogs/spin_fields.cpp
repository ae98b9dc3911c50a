#include "dialogs/spin_fields.h"

#include <algorithm>
#include <cstdint>

#include "shared/unit_fields.h"

namespace fv {

void showSpinValue(const Dialog& page, const SpinField& field, int value) {
  SetUnitEditValue(page, field.field, Axis::Single, field.unit, value);
}

std::optional<int> spinValue(const Dialog& page, const SpinField& field) {
  const std::optional<int> value = GetUnitEditValue(page, field.field, Axis::Single, field.unit, BadInput::Ignore);
  return value ? std::optional(std::clamp(*value, field.least, field.greatest)) : std::nullopt;
}

void stepSpinField(const Dialog& page, const SpinField& field, int steps) {
  const std::int64_t value = spinValue(page, field).value_or(field.least) + std::int64_t(field.step) * steps;
  showSpinValue(page, field, int(std::clamp<std::int64_t>(value, field.least, field.greatest)));
}

static std::string contentOf(const Control& item) {
  const bool ticked = item.kind() == ControlKind::Check || item.kind() == ControlKind::Radio;
  return ticked ? std::to_string(item.checked()) : item.text();
}

void ShownItems::note(const Dialog& page) {
  texts_.clear();
  for (const Control& item : page.items()) texts_.emplace_back(item.id(), contentOf(item));
}

bool ShownItems::changed(const Dialog& page, int id) const {
  const auto found = std::ranges::find(texts_, id, &std::pair<int, std::string>::first);
  return found == texts_.end() || found->second != contentOf(page.item(id));
}

}  // namespace fv
