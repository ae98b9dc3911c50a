// Embedded objects on screen and paper: the picture that was stored with them, so that no other program has to run.
#pragma once

#include <string>

#include "drawing/object_drawers.h"

namespace fv {

bool drawEmbeddedObject(const DrawContext& context, PageObject& object);  // false: it has no picture
// "OpenDocument Text"; empty when nothing tells it.
std::string embeddedTypeName(const PageObject& object);

}  // namespace fv
