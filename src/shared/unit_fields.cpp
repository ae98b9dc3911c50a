#include "shared/unit_fields.h"

#include "platform/desktop/desktop.h"
#include "shared/message_boxes.h"
#include "shared/program_state.h"
#include "shared/string_ids.h"

namespace fv {

static TypedMeasure readField(const Control& field, Axis axis, AttributeId attribute) {
  return parseMeasure(field.text(), GetAttributeUnit(axis, attribute), programState().decimalSeparator);
}

std::optional<int> GetUnitEditValue(const Dialog& dialog, int id, Axis axis, AttributeId attribute, BadInput badInput) {
  const Control field = dialog.item(id);
  const TypedMeasure typed = readField(field, axis, attribute);
  if (typed.fault == MeasureFault::None) return typed.value;
  if (badInput == BadInput::Tell) {
    ShowMessageId(typed.fault == MeasureFault::SmallUnits ? StringId::NumberAfterMustBetween : StringId::InvalidInput,
                  BoxOk | BoxWarning);
    field.focus();
    field.selectText();
    field.markWrong();
  }
  return {};
}

std::optional<int> GetUnitEditValue(const Control& hosted, Axis axis, AttributeId attribute, BadInput badInput) {
  const TypedMeasure typed = readField(hosted, axis, attribute);
  if (typed.fault == MeasureFault::None) return typed.value;
  if (badInput == BadInput::Tell) beep();
  return {};
}

void SetUnitEditValue(const Dialog& dialog, int id, Axis axis, AttributeId attribute, int value) {
  dialog.item(id).setText(FormatAttributeValue(axis, attribute, value));
}

void SetUnitEditText(const Dialog& dialog, int id, Axis axis, AttributeId attribute) {
  dialog.item(id).setText(GetAttributeUnitName(axis, attribute));
}

}  // namespace fv
