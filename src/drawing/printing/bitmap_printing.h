// Bitmaps for print shops whose image server puts finer copies in their place: it reads comments round each of them,
// and the pictures as plain data.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

// False, and nothing printed, for a picture that has no file of its own to be named, isn't a bitmap, or lets the page
// through.
bool PrintBitmapPicture(const DrawContext& context, PageObject& picture);

}  // namespace fv
