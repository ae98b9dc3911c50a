// Position, size and angle of the selected object as they are typed into the boxes of a bar.
#pragma once

#include <optional>

#include "model/objects/objects.h"
#include "platform/desktop/dialogs/control.h"
#include "shared/hook.h"
#include "shared/unit_fields.h"

namespace fv {

// Document units from the page's centre; the angle in hundredths of a degree, none when the object may not be turned.
// A line has its length as width, and runs at the angle.
struct TypedGeometry {
  Point position;
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::optional<int> angle;
};
// Whether the object changed. It is not recorded for undo.
bool ApplyTypedGeometry(PageObject* object, const TypedGeometry& typed);

// Puts an object or a group with its members at an angle, without an undo step.
void turnObjectTo(PageObject* object, int angle);

// The bar that has the boxes tells where they are.
struct GeometryBoxes {
  Hook<Control(int box)> control;
  std::uint8_t changed = 0;  // one bit a box
};
GeometryBoxes& geometryBoxes();

// 802 to 805 left edge, top edge, width and height, 806 the angle: that box was changed. 1 asks whether something
// waits, 2 forgets it, 3 applies it.
struct GeometryBox {
  enum { Waiting = 1, Forget = 2, Apply = 3, Left = 802, Top = 803, Width = 804, Height = 805, Angle = 806 };
};
bool HandleGeometryBox(int code);
std::optional<int> typedMeasure(const Control& field, int box, BadInput badInput);

// Whether the selected object has such a measure of its own that may be changed.
bool canChangeGeometry(int box);
// It grows or shrinks about its middle, as one undo step.
void scaleSelection(int percent);

}  // namespace fv
