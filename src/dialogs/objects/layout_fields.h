// The fields that Page Setup and Frame Setup have in common: size, room at the sides, columns.
#pragma once

#include <optional>

#include "platform/desktop/dialogs/dialog.h"
#include "shared/attribute_units.h"
#include "shared/page_sizes.h"

namespace fv {

enum LayoutField : int {
  LeftField = 30,
  RightField = 31,
  TopField = 32,
  BottomField = 33,
  WidthField = 37,
  HeightField = 38,
  ColumnsField = 200,
  GapField = 201,
};

struct LayoutValues {
  int width = 0;
  int height = 0;
  PageMargins margins;
  int columns = 1;
  int gap = 0;
};
void showLayoutValues(const Dialog& dialog, const LayoutValues& values);
void showLayoutValue(const Dialog& dialog, LayoutField field, int value);

// None when one of them is no measurement, or there are too many columns: the user was told. A field that the dialog
// lacks reads as 0.
std::optional<LayoutValues> readLayoutValues(const Dialog& dialog);

// One measurement, 0 or more. It is shown rounded, and reads as it was for as long as nobody changes the field.
void showMeasure(const Dialog& dialog, int field, Axis axis, int value);
std::optional<int> readMeasure(const Dialog& dialog, int field, Axis axis);  // none: the user was told

}  // namespace fv
