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

struct ShownValue {
  std::string text;
  int value = 0;
};
struct ShownValues : std::map<int, ShownValue> {};  // by the field's number

}  // namespace

void showMeasure(const Dialog& dialog, int field, Axis axis, int value) {
  SetUnitEditValue(dialog, field, axis, AttributeId::PageMeasure, value);
  dialogState<ShownValues>(dialog)[field] = {dialog.item(field).text(), value};
}

std::optional<int> readMeasure(const Dialog& dialog, int field, Axis axis) {
  const ShownValue& shown = dialogState<ShownValues>(dialog)[field];
  if (dialog.item(field).text() == shown.text) return std::max(0, shown.value);
  const std::optional<int> typed = GetUnitEditValue(dialog, field, axis, AttributeId::PageMeasure);
  return typed ? std::optional(std::max(0, *typed)) : std::nullopt;
}

void showLayoutValue(const Dialog& dialog, LayoutField field, int value) {
  showMeasure(dialog, field, std::ranges::find(Measures, field, &Measure::field)->axis, value);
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
    const std::optional<int> value = readMeasure(dialog, measure.field, measure.axis);
    if (!value) return std::nullopt;
    measure.in(values) = *value;
  }
  values.columns = DlgGetItemInt(dialog, ColumnsField).value_or(0);
  if (values.columns >= 1 && values.columns <= MaxColumns) return values;
  refuseField(dialog, ColumnsField, StringId::InvalidInput);
  return std::nullopt;
}

}  // namespace fv
