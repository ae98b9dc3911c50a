// The pasteboard and the sheets on it.
#pragma once

#include <optional>

#include "drawing/object_drawers.h"
#include "model/objects/object_lists.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

// A picture of the printed paper that the pages will go on, to design by. It is shown and never printed.
struct PaperBackground {
  std::optional<Metafile> front;  // under pages with odd numbers
  std::optional<Metafile> back;
};
PaperBackground& paperBackground();

void DrawPasteboard(const DrawContext& context, const Rect& area);
// A page's sheet at its place in the spread. The first one of a spread brings the shadow of all.
void DrawPagePaper(const DrawContext& context, const ObjectList* list);

}  // namespace fv
