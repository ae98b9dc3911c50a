#include "drawing/place_marker.h"

#include "drawing/group_drawing.h"
#include "drawing/page_marks.h"
#include "drawing/page_objects.h"
#include "drawing/view_marks.h"
#include "platform/image_surface.h"
#include "shared/session.h"

namespace fv {

namespace {
struct PlaceMarker {
  ObjectId object;
  Size size;  // document units
  ViewMapping mapping;
  Point offset;  // of the picture from the object's top left corner
  std::shared_ptr<const Image> picture;
};
}  // namespace

static void halve(Image& picture) {
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t* pixels = picture.pixels(y);
    for (int x = 0; x < picture.width(); ++x) pixels[x] = pixels[x] >> 1 & 0x7F7F7F7F;
  }
}

static void drawEdge(Surface& surface, const ViewMapping& mapping, const Corners& frame) {
  Polygon edge;
  for (Point corner : frame) edge.push_back(mapping.toDevice(corner));
  surface.polygon(edge, {PenStyle::Solid, pageMarks.selection}, Brush::none());
}

static PlaceMarker markerOf(PageObject& object) {
  static constexpr double MaxPixels = 16'000'000;  // beyond, its outline has to do
  const Rect& bounds = object.bounds;
  PlaceMarker marker{object.id, {bounds.width(), bounds.height()}, viewMapping(), {}, {}};
  DrawContext context = currentDrawContext();
  const Rect covered = GetObjectScreenRect(context, object);
  const Point at = context.mapping.toDevice({bounds.left, bounds.top});
  marker.offset = {covered.left - at.x, covered.top - at.y};
  if ((double(covered.right) - covered.left) * (double(covered.bottom) - covered.top) > MaxPixels) return marker;
  Image picture = Image::create(covered.width(), covered.height(), 32);
  if (picture.isNull()) return marker;
  const std::unique_ptr<Surface> surface = makeImageSurface(picture);
  const Point centre = context.mapping.centre;
  ViewMapping mapping = context.mapping;
  mapping.centre = {centre.x - covered.left, centre.y - covered.top};
  const DrawContext onPicture{*surface, mapping, context.target, context.options, context.plate};
  if (object.isGroup()) {
    DrawGroupMembers(onPicture, object);
  } else {
    drawObject(onPicture, object);
  }
  halve(picture);
  drawEdge(*surface, mapping, turnedFrame(object));
  marker.picture = std::make_shared<const Image>(std::move(picture));
  return marker;
}

static bool fits(const PlaceMarker& marker, const PageObject& object) {
  return marker.object == object.id && marker.size == Size{object.bounds.width(), object.bounds.height()} &&
         marker.mapping.zoom == viewMapping().zoom;
}

void DrawObjectPlaceMarker(PageObject* object) {
  if (!object) return;
  PlaceMarker& marker = session().part<PlaceMarker>();
  if (!marker.picture || !fits(marker, *object)) marker = markerOf(*object);
  const Corners frame = turnedFrame(*object);
  const Point corner{object->bounds.left, object->bounds.top};
  const auto draw = [picture = marker.picture, offset = marker.offset, corner, frame](Surface& marks) {
    if (!picture) return drawEdge(marks, viewMapping(), frame);
    const Point at = DocToScreenPoint(corner);
    const int left = at.x + offset.x, top = at.y + offset.y;
    marks.image(RectF(left, top, left + picture->width(), top + picture->height()), *picture,
                {0, 0, picture->width(), picture->height()});
  };
  showMark(MarkKind::PlaceMarker, NoObject, draw);
}

void HideObjectPlaceMarker() {
  hideMark(MarkKind::PlaceMarker);
  session().part<PlaceMarker>() = {};
}

}  // namespace fv
