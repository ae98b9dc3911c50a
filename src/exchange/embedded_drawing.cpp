#include "exchange/embedded_drawing.h"

#include "drawing/picture_drawing.h"
#include "exchange/embedded_objects.h"
#include "exchange/embedded_sites.h"
#include "model/object_geometry.h"

namespace fv {

// Whoever sees the hatch knows that the object is at work in another window.
static void drawHatch(const DrawContext& context, const PageObject& object) {
  constexpr Brush Hatch{
      .style = BrushStyle::Pattern, .color = Black, .pattern = {0x11, 0x22, 0x44, 0x88, 0x11, 0x22, 0x44, 0x88}};
  context.surface.fillRect(context.mapping.deviceRect(objectRects(object).visible), Hatch);
}

bool drawEmbeddedObject(const DrawContext& context, PageObject& object) {
  const std::shared_ptr<const PictureSource> picture = embeddedPicture(object);
  if (picture) DrawPictureSource(context, object, *picture);
  const bool atWork = context.target == DrawTarget::Screen && isOpenInWindow(object);
  if (atWork) drawHatch(context, object);
  return picture || atWork;
}

}  // namespace fv
