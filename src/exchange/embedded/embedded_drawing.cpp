#include "exchange/embedded/embedded_drawing.h"

#include "drawing/pictures/picture_drawing.h"
#include "drawing/shapes/shape_drawing.h"
#include "exchange/embedded/embedded_objects.h"
#include "exchange/embedded/embedded_sites.h"
#include "exchange/embedded/packages.h"
#include "frame/page/embedded_server.h"
#include "model/objects/object_geometry.h"
#include "platform/files/bytes.h"
#include "shared/record_layout.h"
#include "shared/storages.h"

namespace fv {

// Programs of other systems leave it behind their class.
static std::string foreignTypeName(const Storage& storage) {
  static constexpr std::size_t ClassSize = 28;
  std::vector<std::uint8_t> bytes;
  readWholeStream(storage, "\1CompObj", bytes);
  ByteReader from(bytes, ClassSize);
  return stored::loadText(from.take(from.u32()));
}

std::string embeddedTypeName(const PageObject& object) {
  const Storage storage = embeddedStorage(object);
  if (!storage) return {};
  if (const std::string type = packageType(storage); !type.empty()) return type;
  const EmbeddedClass* served = embeddedClass(embeddedClassId(storage));
  return served ? served->name : foreignTypeName(storage);
}

bool drawEmbeddedObject(const DrawContext& context, PageObject& object) {
  const std::shared_ptr<const PictureSource> picture = embeddedPicture(object);
  if (picture) DrawPictureSource(context, object, *picture);
  const bool onScreen = context.target == DrawTarget::Screen, atWork = onScreen && isOpenInWindow(object);
  const Rect place = context.mapping.deviceRect(objectRects(object).visible);
  if (atWork) context.surface.fillRect(place, HatchOfWork);
  if (picture || atWork) return true;
  if (onScreen)
    context.surface.label(place, embeddedTypeName(object), ghostColor(context), {.align = LabelAlign::Center});
  return false;
}

}  // namespace fv
