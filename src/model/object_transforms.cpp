#include "model/object_transforms.h"

#include "model/edit_state.h"
#include "model/frame_pages.h"
#include "model/groups.h"
#include "model/hooks.h"
#include "model/object_kinds.h"
#include "model/text_objects.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

static constexpr int LeastTextWidth = 80;

static bool isSizing() { return toolState().currentCommandId == CurrentOperation::Size; }

static bool isHandle(int handle) { return handle >= 1 && handle <= 9 && handle != 5; }

// On the other side: 7 and 9, 4 and 6, 1 and 3 across, 7 and 1, 8 and 2, 9 and 3 down.
static int mirroredAcross(int handle) { return handle % 3 == 1 ? handle + 2 : handle % 3 == 0 ? handle - 2 : handle; }
static int mirroredDown(int handle) { return handle >= 7 ? handle - 6 : handle <= 3 ? handle + 6 : handle; }

static void moveLineEnd(LineData& line, ChangeMode mode, const DragParams& params) {
  Point& end = toolState().lineEnd ? line.geometry.end : line.geometry.start;
  end = mode == ChangeMode::Add ? offsetPoint(end, params.x, params.y) : Point{params.x, params.y};
}

// Sides that have crossed are exchanged and the handle goes with them. A side is never shorter than the least.
static Rect resized(const Rect& before, Point point, int& handle, int leastWidth) {
  Rect rect = before;
  ResizeRectToPoint(handle, rect, point);
  if (rect.left > rect.right) {
    std::swap(rect.left, rect.right);
    handle = mirroredAcross(handle);
  }
  if (rect.top > rect.bottom) {
    std::swap(rect.top, rect.bottom);
    handle = mirroredDown(handle);
  }
  if (rect.width() < leastWidth) {
    if (handle % 3 == 1) {
      rect.left = rect.right - leastWidth;
    } else {
      rect.right = rect.left + leastWidth;
    }
  }
  if (rect.height() < 1) {
    if (handle >= 7) {
      rect.top = rect.bottom - 1;
    } else {
      rect.bottom = rect.top + 1;
    }
  }
  return rect;
}

static Rect mapped(const Rect& rect, const Rect& from, const Rect& to) {
  return {ScaleBetween(rect.left, from.left, from.right, to.left, to.right),
          ScaleBetween(rect.top, from.top, from.bottom, to.top, to.bottom),
          ScaleBetween(rect.right, from.left, from.right, to.left, to.right),
          ScaleBetween(rect.bottom, from.top, from.bottom, to.top, to.bottom)};
}

// The point of the visible part that a handle names, where it lies on the page.
static Point handleOnPage(const PageObject& object, int handle) {
  Point point = GetRectAnchorPoint(objectRects(object).visible, handle).value_or(Point());
  PositionObjectOnPage(&object, std::span(&point, 1), true);
  return point;
}

// Where a handle is to go, in the object's own unturned coordinates.
static Point draggedTo(const PageObject& object, int handle, ChangeMode mode, const DragParams& params) {
  Point point{params.x, params.y};
  if (mode == ChangeMode::Add) point = offsetPoint(handleOnPage(object, handle), params.x, params.y);
  PositionObjectOnPage(&object, std::span(&point, 1), false);
  return point;
}

// A turned object turns about its origin, which moves with its sides: puts the point that was not dragged back.
static void holdInPlace(PageObject& object, Point fixed, int handle) {
  if (!HasObjectExtraValue(&object)) return;
  const Point now = handleOnPage(object, handle);
  OffsetObject(&object, std::int64_t(fixed.x) - now.x, std::int64_t(fixed.y) - now.y);
  updateAfterChange(object);
}

static void sizeObject(PageObject& object, ChangeMode mode, const DragParams& params) {
  int& handle = toolState().dragHandle;
  if (!isHandle(handle)) return;
  const Point point = draggedTo(object, handle, mode, params);

  const ObjectRects before = objectRects(object);
  const Point fixed = handleOnPage(object, 10 - handle);
  const bool isText = object.isText();
  const Rect visible = resized(before.visible, point, handle, isText ? LeastTextWidth : 1);
  setObjectRects(object, {before.cropped() ? mapped(before.full, before.visible, visible) : visible, visible});
  if (isText && visible.width() != before.visible.width()) {
    setStoryColumnWidth(&object, visible.width());
    modelHooks().measureText(object, 0);
  }
  holdInPlace(object, fixed, 10 - handle);
}

static void cropObject(PageObject& object, ChangeMode mode, const DragParams& params) {
  const int handle = toolState().dragHandle;
  if (!isHandle(handle)) return;
  const Point point = draggedTo(object, handle, mode, params);
  const Point fixed = handleOnPage(object, 10 - handle);
  ObjectRects rects = objectRects(object);
  const Rect full = rects.full;
  Rect& visible = rects.visible;
  const Rect before = visible;
  ResizeRectToPoint(handle, visible, point);
  visible.left = std::clamp(visible.left, full.left, std::max(full.left, before.right - 1));
  visible.top = std::clamp(visible.top, full.top, std::max(full.top, before.bottom - 1));
  visible.right = std::clamp(visible.right, std::min(full.right, visible.left + 1), full.right);
  visible.bottom = std::clamp(visible.bottom, std::min(full.bottom, visible.top + 1), full.bottom);
  setObjectRects(object, rects);
  holdInPlace(object, fixed, 10 - handle);
}

static void scrollObject(PageObject& object, const DragParams& params) {
  constexpr int TopLeft = 7;
  const Point fixed = handleOnPage(object, TopLeft);
  ObjectRects rects = objectRects(object);
  const Rect& visible = rects.visible;
  // The full part never uncovers the visible one.
  const auto within = [](std::int64_t way, std::int64_t least, std::int64_t greatest) {
    return std::max(least, std::min(way, greatest));
  };
  const Rect& full = rects.full;
  const std::int64_t dx =
      within(params.x, std::int64_t(visible.right) - full.right, std::int64_t(visible.left) - full.left);
  const std::int64_t dy =
      within(params.y, std::int64_t(visible.bottom) - full.bottom, std::int64_t(visible.top) - full.top);
  rects.full = offsetRect(rects.full, dx, dy);
  setObjectRects(object, rects);
  holdInPlace(object, fixed, TopLeft);
}

static Point placeOf(const PageObject& object) {
  if (const LineData* line = object.as<LineData>()) return line->geometry.start;
  if (const TextData* text = object.as<TextData>()) return text->origin;
  return GetObjectVisibleTopLeft(&object);
}

void TransformObject(ChangeMode mode, PageObject* object, const DragParams& params) {
  if (!object) return;
  if (object->isGroup()) return MoveGroup(mode, object, params);
  if (IsPageBox(object) && modelHooks().moveFrameBox) return modelHooks().moveFrameBox(*object, int(mode), params);
  if (IsRotateOperation()) {
    SetObjectRotation(mode == ChangeMode::Add ? mode : ChangeMode::Set, object, params.rotation);
  } else if (IsCropToolActive()) {
    cropObject(*object, mode, params);
  } else if (IsScrollToolActive()) {
    scrollObject(*object, params);
  } else if (isSizing() && object->as<LineData>()) {
    moveLineEnd(*object->as<LineData>(), mode, params);
    updateAfterChange(*object);
  } else if (isSizing()) {
    sizeObject(*object, mode, params);
  } else {
    const Point from = mode == ChangeMode::Add ? Point() : placeOf(*object);
    OffsetObject(object, std::int64_t(params.x) - from.x, std::int64_t(params.y) - from.y);
    UpdateLinkedBounds(object);
  }
}

void MoveGroup(ChangeMode mode, PageObject* group, const DragParams& params) {
  if (!group) return ReportInternalError(ErrorCode::MoveGroup4608);
  GroupData* data = group->as<GroupData>();
  if (!data) return ReportInternalError(ErrorCode::MoveGroup4609);
  PendingTransform& pending = toolState().transform;
  if (pending.oldRect == Rect()) pending.oldRect = data->geometry.groupRect;
  if (IsRotateOperation()) {
    const int before = GetObjectExtraValue(group);
    SetObjectRotation(mode == ChangeMode::Add ? mode : ChangeMode::Set, group, params.rotation);
    pending.angle = WrapAngle(std::int64_t(pending.angle) + GetObjectExtraValue(group) - before);
  } else if (isSizing()) {
    sizeObject(*group, mode, params);
  } else {
    const Point from = mode == ChangeMode::Add ? Point() : placeOf(*group);
    OffsetObject(group, std::int64_t(params.x) - from.x, std::int64_t(params.y) - from.y);
  }
  pending.newRect = data->geometry.groupRect;
}

DragParams GetTransformParams(const PageObject* object) {
  if (!object) return {};
  const int handle = toolState().dragHandle;
  Point place = placeOf(*object);
  if (const LineData* line = object->as<LineData>()) {
    if (isSizing() && toolState().lineEnd) place = line->geometry.end;
  } else if ((isSizing() || IsCropToolActive()) && isHandle(handle)) {
    place = handleOnPage(*object, handle);
  }
  return {GetObjectExtraValue(object), place.x, place.y};
}

}  // namespace fv
