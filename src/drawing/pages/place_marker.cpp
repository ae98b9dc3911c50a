#include "drawing/pages/place_marker.h"

#include "drawing/page_marks.h"
#include "drawing/pages/group_drawing.h"
#include "drawing/pages/page_objects.h"
#include "drawing/shapes/mark_shape.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_marks.h"
#include "model/frames/frame_pages.h"
#include "model/objects/geometry.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "platform/files/clock.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/region.h"
#include "shared/session.h"

namespace fv {

namespace {
struct PlaceMarker {
  ObjectId object;
  Size size;  // document units
  ViewMapping mapping;
  Point offset;                          // of the picture from the object's top left corner
  std::shared_ptr<const Image> picture;  // none: the edge has to do
  bool slow = false;
};
}  // namespace

// Pixels are premultiplied, so a part of each is a part of its strength.
static void weaken(Image& picture, int strength) {
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t* pixels = picture.pixels(y);
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint32_t one = (pixels[x] & 0x00FF00FF) * strength >> 8 & 0x00FF00FF;
      const std::uint32_t other = (pixels[x] >> 8 & 0x00FF00FF) * strength & 0xFF00FF00;
      pixels[x] = one | other;
    }
  }
}

std::vector<Point> placeEdge(const PageObject& object) {
  if (const LineData* line = object.as<LineData>(); line && !line->cropped) {
    return {line->geometry.start, line->geometry.end};
  }
  const Corners frame = turnedFrame(object);
  return {frame.begin(), frame.end()};
}

void drawPlaceEdge(Surface& surface, const ViewMapping& mapping, const std::vector<Point>& edge, const Pen& pen) {
  Polygon points;
  for (const Point corner : edge) points.push_back(mapping.toDevice(corner));
  surface.polygon(points, pen, Brush::none());
}

static bool coversMoreThanView(const Rect& rect) {
  const Rect view = GetVisibleArea();
  return double(rect.width()) * rect.height() > std::max(1.0, double(view.width()) * view.height());
}

// An object as the view would show it; none of one that is larger than the view. Where it begins, in pixels from the
// object's own corner, goes into the offset.
static Image pictureOf(PageObject& object, Point& offset, ViewMapping& mapping) {
  const DrawContext context = currentDrawContext();
  mapping = context.mapping;
  const Rect covered = GetObjectScreenRect(context, object);
  const Point at = mapping.toDevice({object.bounds.left, object.bounds.top});
  offset = {covered.left - at.x, covered.top - at.y};
  if (coversMoreThanView(covered)) return {};
  Image picture = Image::create(covered.width(), covered.height(), 32);
  if (picture.isNull()) return {};
  mapping.centre = {mapping.centre.x - covered.left, mapping.centre.y - covered.top};
  const std::unique_ptr<Surface> surface = makeImageSurface(picture);
  const DrawContext onPicture{*surface, mapping, context.target, context.options, context.plate};
  if (object.isGroup()) {
    DrawGroupMembers(onPicture, object);
  } else {
    drawObject(onPicture, object);
  }
  return picture;
}

// Frames of a group have no line of their own.
static void drawEdges(Surface& surface, const ViewMapping& mapping, const PageObject& object) {
  for (const PageObject* member : CollectGroupMembers(&object, true)) {
    if (IsPageBox(member)) drawPlaceEdge(surface, mapping, placeEdge(*member), {PenStyle::Solid, pageMarks.frames});
  }
  drawPlaceEdge(surface, mapping, placeEdge(object), {PenStyle::Solid, pageMarks.selection});
}

static PlaceMarker markerOf(PageObject& object) {
  static constexpr int Quick = 8;  // milliseconds
  const std::int64_t start = clock().milliseconds();
  const Rect& bounds = object.bounds;
  PlaceMarker marker{object.id, {bounds.width(), bounds.height()}, viewMapping(), {}, {}, false};
  ViewMapping mapping;
  Image picture = pictureOf(object, marker.offset, mapping);
  if (picture.isNull()) return marker;
  weaken(picture, 128);
  drawEdges(*makeImageSurface(picture), mapping, object);
  marker.picture = std::make_shared<const Image>(std::move(picture));
  marker.slow = clock().milliseconds() - start > Quick;
  return marker;
}

static bool fits(const PlaceMarker& marker, const PageObject& object) {
  return marker.object == object.id && marker.size == Size{object.bounds.width(), object.bounds.height()} &&
         marker.mapping.zoom == viewMapping().zoom;
}

void DrawObjectPlaceMarker(PageObject* object, PlaceMarkerPicture which) {
  if (!object) return;
  PlaceMarker& marker = session().part<PlaceMarker>();
  const bool other = which == PlaceMarkerPicture::Changed || !fits(marker, *object);
  if (marker.object == object->id && marker.slow && other) {
    marker.picture.reset();  // the pointer doesn't wait for it
  } else if (!marker.slow && (other || !marker.picture)) {
    marker = markerOf(*object);
  }
  const Point corner{object->bounds.left, object->bounds.top};
  const auto draw = [picture = marker.picture, offset = marker.offset, corner,
                     edge = placeEdge(*object)](Surface& marks) {
    if (!picture) return drawPlaceEdge(marks, viewMapping(), edge, {PenStyle::Solid, pageMarks.selection});
    const Point at = DocToScreenPoint(corner);
    const int left = at.x + offset.x, top = at.y + offset.y;
    marks.image(RectF(left, top, left + picture->width(), top + picture->height()), *picture,
                {0, 0, picture->width(), picture->height()});
  };
  showMark(MarkKind::PlaceMarker, NoObject, draw);
}

// ---- Crops

namespace {
struct CropMarker {
  ObjectId object;
  int zoom = 0;
  Point offset;
  std::shared_ptr<const Image> clear, veiled;
};
}  // namespace

static CropMarker cropMarkerOf(const PageObject& object) {
  CropMarker marker{object.id, viewMapping().zoom, {}, {}, {}};
  const OwnedObject whole = duplicateObject(object);
  whole->id = NoObject;  // else the box with its line would follow it
  const Rect full = objectRects(object).full;
  setObjectRects(*whole, {full, full});
  ViewMapping mapping;
  Image picture = pictureOf(*whole, marker.offset, mapping);
  if (picture.isNull()) return marker;
  marker.clear = std::make_shared<const Image>(picture);
  weaken(picture, 256 - pageMarks.cropVeil.alpha);
  const std::uint32_t veil = pixelOf(pageMarks.cropVeil);
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t* pixels = picture.pixels(y);
    for (int x = 0; x < picture.width(); ++x) pixels[x] += veil;
  }
  marker.veiled = std::make_shared<const Image>(std::move(picture));
  return marker;
}

// No pixel twice, so that a second drawing takes it all away.
static void drawCrop(Surface& marks, const CropMarker& marker, const Rect& full, const Rect& visible) {
  const Rect whole = DocToScreenRect(full), part = DocToScreenRect(visible);
  const Point at{whole.left + marker.offset.x, whole.top + marker.offset.y};
  const Size size = marker.clear->size();
  const Rect all{at.x, at.y, at.x + size.width, at.y + size.height};
  const Rect inside = InflateRectClamped(part, -1, -1).intersected(all);
  const auto draw = [&](const Image& picture, const Rect& to) {
    if (!to.empty()) marks.image(RectF(to), picture, offsetRect(to, -at.x, -at.y));
  };
  draw(*marker.clear, inside);
  const Region outside = Region(all).without(part);
  for (const Rect& rest : outside.rects()) draw(*marker.veiled, rest);
  MarkShape edge;
  edge.addFrame(part, 1, pageMarks.selection);
  edge.draw(marks);
}

void DrawCropMarker(PageObject* object) {
  if (!object) return;
  CropMarker& marker = session().part<CropMarker>();
  if (marker.object != object->id || marker.zoom != viewMapping().zoom) marker = cropMarkerOf(*object);
  if (!marker.clear) return DrawObjectPlaceMarker(object);
  const auto [full, visible] = objectRects(*object);
  showMark(MarkKind::PlaceMarker, NoObject,
           [marker, full, visible](Surface& marks) { drawCrop(marks, marker, full, visible); });
}

void HideObjectPlaceMarker() {
  hideMark(MarkKind::PlaceMarker);
  session().part<PlaceMarker>() = {};
  session().part<CropMarker>() = {};
}

}  // namespace fv
