// The notes that users pin onto pages. They show on the screen and never print.
#pragma once

#include "drawing/object_drawers.h"
#include "model/objects/object_lists.h"

namespace fv {

void DrawObjectListMarks(const DrawContext& context, const ObjectList& list);

// Device pixels that a hint covers, for painting it again and for the pointer.
Rect pageHintRect(const ViewMapping& mapping, const PostItEntry& hint);

}  // namespace fv
