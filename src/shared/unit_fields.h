// Measurements in the fields of dialogs and bars.
#pragma once

#include <optional>

#include "platform/desktop/dialogs/dialog.h"
#include "shared/attribute_ids.h"
#include "shared/attribute_units.h"

namespace fv {

enum class BadInput { Tell, Ignore };

// None when the text is no measurement of this kind. To tell is a message and the focus back in the field, or a beep
// in a bar, which has its own values to show again.
std::optional<int> GetUnitEditValue(const Dialog& dialog, int id, Axis axis, AttributeId attribute,
                                    BadInput badInput = BadInput::Tell);
std::optional<int> GetUnitEditValue(const Control& hosted, Axis axis, AttributeId attribute,
                                    BadInput badInput = BadInput::Tell);

// In which arrows count by one, as millimeters where centimeters are shown. Inches go by parts.
UnitType unitOfSteps(UnitType unit);

void SetUnitEditValue(const Dialog& dialog, int id, Axis axis, AttributeId attribute, int value);
// The name of the unit, for the label beside a field.
void SetUnitEditText(const Dialog& dialog, int id, Axis axis, AttributeId attribute);

}  // namespace fv
