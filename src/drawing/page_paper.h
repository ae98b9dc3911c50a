// The pasteboard and the sheets on it.
#pragma once

#include "drawing/object_drawers.h"
#include "model/object_lists.h"

namespace fv {

void DrawPasteboard(const DrawContext& context, const Rect& area);
// A page's sheet at its place in the spread, with edge and shadow. None: that of the publication in the middle.
void DrawPagePaper(const DrawContext& context, const ObjectList* list);

}  // namespace fv
