#include "exchange/embedded_drawing.h"

#include "drawing/picture_drawing.h"
#include "exchange/embedded_objects.h"
#include "exchange/embedded_sites.h"
#include "frame/embedded_server.h"
#include "model/object_geometry.h"

namespace fv {

bool drawEmbeddedObject(const DrawContext& context, PageObject& object) {
  const std::shared_ptr<const PictureSource> picture = embeddedPicture(object);
  if (picture) DrawPictureSource(context, object, *picture);
  const bool atWork = context.target == DrawTarget::Screen && isOpenInWindow(object);
  if (atWork) context.surface.fillRect(context.mapping.deviceRect(objectRects(object).visible), HatchOfWork);
  return picture || atWork;
}

}  // namespace fv
