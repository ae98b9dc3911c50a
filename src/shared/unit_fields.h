// Measurements in the fields of dialogs and bars.
#pragma once

#include <optional>
#include <string_view>

#include "platform/dialog.h"
#include "shared/attribute_units.h"

namespace fv {

enum class OnError { Tell, Silent };

// None when the text is no measurement of this kind. Told means: a message, and the field keeps the focus with its
// text selected.
std::optional<int> GetUnitEditValue(Dialog dialog, int id, Axis axis, AttributeId attribute,
                                    OnError onError = OnError::Tell);
std::optional<int> GetUnitEditValue(Control control, Axis axis, AttributeId attribute, OnError onError = OnError::Tell);

void SetUnitEditValue(Dialog dialog, int id, Axis axis, AttributeId attribute, int value);
// The name of the unit, for the label beside a field.
void SetUnitEditText(Dialog dialog, int id, Axis axis, AttributeId attribute);

}  // namespace fv
