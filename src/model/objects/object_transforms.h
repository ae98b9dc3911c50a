// Moving, sizing, turning, cropping and scrolling, by kind of object.
#pragma once

#include "model/objects/object_geometry.h"
#include "model/tool_state.h"

namespace fv {

struct Transform {
  DragKind kind = DragKind::Move;  // one that changes what is selected
  // A key of the keypad; of a line 7 is its start, any other its end. Sides that cross exchange it.
  int handle = 7;
};

// The object goes to the values, or is changed by them. Frame boxes are left to the page view's own procedure.
void TransformObject(Transform& transform, ChangeMode mode, PageObject* object, const DragParams& params);
inline void TransformObject(Transform&& transform, ChangeMode mode, PageObject* object, const DragParams& params) {
  TransformObject(transform, mode, object, params);
}
// Where the object stands in the same terms.
DragParams GetTransformParams(const Transform& transform, const PageObject* object);

}  // namespace fv
