// Moving, sizing, turning, cropping and scrolling, by kind. What is done follows from the command being carried out.
#pragma once

#include "model/object_geometry.h"

namespace fv {

// One procedure for all kinds: the object goes to the values, or is changed by them.
void TransformObject(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveLine(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveShape(ChangeMode mode, PageObject* object, const DragParams& params);
void MovePicture(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveOle(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveText(ChangeMode mode, PageObject* object, const DragParams& params);
void MoveGroup(ChangeMode mode, PageObject* object, const DragParams& params);
DragParams GetTransformParams(const PageObject* object);

}  // namespace fv
