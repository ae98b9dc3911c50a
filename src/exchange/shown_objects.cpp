#include "exchange/shown_objects.h"

#include <utility>

#include "drawing/ink_extent.h"
#include "drawing/page_objects.h"
#include "model/doors.h"
#include "model/geometry.h"
#include "model/object_queries.h"
#include "platform/graphics/drawing_list.h"
#include "platform/graphics/metafile_recorder.h"
#include "textedit/paste_buffer.h"

namespace fv {

std::vector<PageObject*> originalsOf(const PasteBuffer& copies) {
  std::vector<PageObject*> originals;
  for (const OwnedObject& copy : copies.objects) {
    if (PageObject* object = FindPageObject(copy->id))
      originals.push_back(object);  // texts without room are on no page
  }
  return originals;
}

std::vector<PageObject*> withBelongings(PageObject& object) {
  return originalsOf(copyObjects(&object, StoryPart::LeftOut));
}

ShownObjects::ShownObjects(std::vector<PageObject*> shown) : objects(std::move(shown)), area(EmptyUnion) {
  for (const PageObject* object : objects) {
    if (!IsPageTextFrame(object)) area = UnionRects(area, inkExtent(*object));
  }
}

ViewMapping mappingOfArea(const Rect& area, int dotsPerInch) {
  ViewMapping mapping;
  mapping.setDotsPerInch(dotsPerInch, dotsPerInch);
  mapping.origin = {area.left, area.top};
  return mapping;
}

Size ShownObjects::size(int dotsPerInch) const {
  const ViewMapping scale = mappingOfArea(area, dotsPerInch);
  return {scale.lengthX(area.width()) + 1, scale.lengthY(area.height()) + 1};
}

void ShownObjects::draw(Surface& surface, int dotsPerInch, PictureDetail detail) const {
  const DrawContext context{surface,
                            mappingOfArea(area, dotsPerInch),
                            DrawTarget::PictureFile,
                            {.full = detail == PictureDetail::All, .allVisible = true}};
  for (PageObject* object : objects) DrawPageObject(context, *object);
}

std::function<Metafile(MetafileKind)> ShownObjects::metafileLater() const {
  static constexpr int DotsPerInch = 600;
  const auto recorder = [size = size(DotsPerInch)](MetafileKind kind) {
    return MetafileRecorder(kind, size, DotsPerInch);
  };
  const auto drawing = std::make_shared<DrawingList>(recorder(MetafileKind::Enhanced).facts());
  draw(*drawing, DotsPerInch);
  return [=](MetafileKind kind) {
    MetafileRecorder metafile = recorder(kind);
    drawing->drawOn(metafile);
    return metafile.finish();
  };
}

Metafile ShownObjects::metafile(MetafileKind kind) const { return metafileLater()(kind); }

}  // namespace fv
