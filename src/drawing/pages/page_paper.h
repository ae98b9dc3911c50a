// The pasteboard and the sheets on it.
#pragma once

#include <memory>

#include "drawing/object_drawers.h"
#include "drawing/pictures/picture_cache.h"
#include "model/objects/object_lists.h"

namespace fv {

// Pictures of the printed paper that the pages of a publication will go on, to design by. They are shown and never
// printed.
struct PaperBackground {
  std::shared_ptr<const PictureSource> front;  // under pages with odd numbers
  std::shared_ptr<const PictureSource> back;
};
PaperBackground& paperBackground(Publication& publication);
void drawPaperPicture(Surface& surface, const PictureSource& picture, const RectF& sheet);

void DrawPasteboard(const DrawContext& context, const Rect& area);
// A page's sheet at its place in the spread. The first one of a spread brings the shadow of all.
void DrawPagePaper(const DrawContext& context, const ObjectList* list);

}  // namespace fv
