// Objects as the page shows them, for pictures of them.
#pragma once

#include <vector>

#include "drawing/object_drawers.h"
#include "platform/graphics/drawing_list.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct PasteBuffer;

// An object with all that is drawn with it: members, texts of a frame, the box with its line and fill.
std::vector<PageObject*> withBelongings(PageObject& object);
std::vector<PageObject*> originalsOf(const PasteBuffer& copies);

// For a picture of the area alone, whose top left corner lies at 0.
ViewMapping mappingOfArea(const Rect& area, int dotsPerInch);

inline constexpr int MetafileResolution = 600;

struct ShownObjects {
  explicit ShownObjects(std::vector<PageObject*> objects);

  std::vector<PageObject*> objects;  // in drawing order
  Rect area;                         // with their lines

  Size size(int dotsPerInch) const;
  void draw(Surface& surface, int dotsPerInch) const;
  Metafile metafile(MetafileKind kind) const;
  // As they look now, for who may never ask: their pictures are read only when the list is drawn.
  DrawingList drawingForLater(int dotsPerInch) const;
};

}  // namespace fv
