#include "dialogs/objects/layout_fields.h"

#include <algorithm>
#include <map>
#include <string>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/pages/layout_records.h"
#include "shared/attribute_ids.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"
#include "shared/unit_fields.h"

namespace fv {

namespace {

struct Measure {
  LayoutField field;
  Axis axis;
  int unit;  // the label behind it
  int& (*in)(LayoutValues& values);
};
constexpr Measure Measures[] = {
    {WidthField, Axis::Horizontal, 106, [](LayoutValues& v) -> int& { return v.width; }},
    {HeightField, Axis::Vertical, 107, [](LayoutValues& v) -> int& { return v.height; }},
    {LeftField, Axis::Horizontal, 102, [](LayoutValues& v) -> int& { return v.margins.left; }},
    {RightField, Axis::Horizontal, 103, [](LayoutValues& v) -> int& { return v.margins.right; }},
    {TopField, Axis::Vertical, 104, [](LayoutValues& v) -> int& { return v.margins.top; }},
    {BottomField, Axis::Vertical, 105, [](LayoutValues& v) -> int& { return v.margins.bottom; }},
    {GapField, Axis::Horizontal, 202, [](LayoutValues& v) -> int& { return v.gap; }},
};

// A field shows a rounded value, which is not to be read back as long as nobody changes it.
struct ShownValue {
  std::string text;
  int value = 0;
};
struct ShownValues : std::map<LayoutField, ShownValue> {};

std::optional<int> valueIn(const Dialog& dialog, const Measure& measure) {
  const ShownValue& shown = dialogState<ShownValues>(dialog)[measure.field];
  if (dialog.item(measure.field).text() == shown.text) return shown.value;
  return GetUnitEditValue(dialog, measure.field, measure.axis, AttributeId::PageMeasure);
}

}  // namespace

void showLayoutValue(const Dialog& dialog, LayoutField field, int value) {
  const Measure& measure = *std::ranges::find(Measures, field, &Measure::field);
  SetUnitEditValue(dialog, field, measure.axis, AttributeId::PageMeasure, value);
  dialogState<ShownValues>(dialog)[field] = {dialog.item(field).text(), value};
}

void showLayoutValues(const Dialog& dialog, const LayoutValues& values) {
  LayoutValues shown = values;
  for (const Measure& measure : Measures) {
    SetUnitEditText(dialog, measure.unit, measure.axis, AttributeId::PageMeasure);
    showLayoutValue(dialog, measure.field, measure.in(shown));
  }
  DlgSetItemInt(dialog, ColumnsField, values.columns);
}

std::optional<LayoutValues> readLayoutValues(const Dialog& dialog) {
  LayoutValues values;
  for (const Measure& measure : Measures) {
    if (!dialog.item(measure.field)) continue;
    const std::optional<int> value = valueIn(dialog, measure);
    if (!value) return std::nullopt;
    measure.in(values) = std::max(0, *value);
  }
  values.columns = DlgGetItemInt(dialog, ColumnsField).value_or(0);
  if (values.columns >= 1 && values.columns <= MaxColumns) return values;
  refuseField(dialog, ColumnsField, StringId::InvalidInput);
  return std::nullopt;
}

}  // namespace fv
