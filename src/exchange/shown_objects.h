// Objects as the page shows them, for pictures of them.
#pragma once

#include <functional>
#include <vector>

#include "drawing/object_drawers.h"
#include "drawing/picture_cache.h"
#include "platform/graphics/metafile_records.h"

namespace fv {

struct PasteBuffer;

// An object with all that is drawn with it: members, texts of a frame, the box with its line and fill.
std::vector<PageObject*> withBelongings(PageObject& object);
std::vector<PageObject*> originalsOf(const PasteBuffer& copies);

// For a picture of the area alone, whose top left corner lies at 0.
ViewMapping mappingOfArea(const Rect& area, int dotsPerInch);

struct ShownObjects {
  explicit ShownObjects(std::vector<PageObject*> objects);

  std::vector<PageObject*> objects;  // in drawing order
  Rect area;                         // with their lines

  Size size(int dotsPerInch) const;
  // For a drawing with all pixels of its pictures, for a bitmap with those that show.
  void draw(Surface& surface, int dotsPerInch, PictureDetail detail = PictureDetail::All) const;
  Metafile metafile(MetafileKind kind) const;
  // As they look now, made when somebody asks for it.
  std::function<Metafile(MetafileKind)> metafileLater() const;
};

}  // namespace fv
