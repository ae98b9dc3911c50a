// Moving, sizing, turning, cropping and scrolling, by kind. What is done follows from the command being carried out.
#pragma once

#include "model/object_geometry.h"

namespace fv {

// The object goes to the values, or is changed by them. Frame boxes are left to the page view's own procedure.
void TransformObject(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveGroup(ChangeMode mode, PageObject* group, const DragParams& params);
// Where the object stands in the same terms.
DragParams GetTransformParams(const PageObject* object);

}  // namespace fv
