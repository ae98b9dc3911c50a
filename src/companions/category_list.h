// The names of all categories, at the left of the pictures.
#pragma once

#include "platform/desktop/windows/canvas.h"

namespace fv::companions {

Canvas createCategoryList(const Canvas& parent);
void focusCategories();  // for the keys
void showCategories();   // after a change of the gallery

}  // namespace fv::companions
