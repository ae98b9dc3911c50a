#include "model/objects/group_sizing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "model/frames/frame_pages.h"
#include "model/frames/text_objects.h"
#include "model/hooks.h"
#include "model/objects/geometry.h"
#include "model/objects/object_geometry.h"

namespace fv {

Point GroupSizing::mapped(Point point) const {
  RotatePoints(std::span(&point, 1), {from.left, from.top}, -angle);
  point = scaledPoint(point, from, to);
  RotatePoints(std::span(&point, 1), {to.left, to.top}, angle);
  return point;
}

// By which a member is found again, on the page: its middle; of a text, which may get higher, the start.
static Point anchorOf(const PageObject& member) {
  Corners corners = RectToPolygon(objectRects(member).visible);
  PositionObjectOnPage(&member, corners, true);
  if (member.isText()) return corners[0];
  return {int((std::int64_t(corners[0].x) + corners[2].x) / 2), int((std::int64_t(corners[0].y) + corners[2].y) / 2)};
}

static Size sizeWithin(const GroupSizing& sizing, Size before, int angle) {
  const double turn = angle * std::numbers::pi / 18000, c = std::abs(std::cos(turn)), s = std::abs(std::sin(turn));
  const double across = double(sizing.to.width()) / std::max(sizing.from.width(), 1);
  const double down = double(sizing.to.height()) / std::max(sizing.from.height(), 1);
  const double width = before.width * std::hypot(across * c, down * s);
  const double height = before.height * std::hypot(across * s, down * c);
  const auto part = [](double room, double needed) { return needed > room ? room / needed : 1; };
  const double fits = std::min(part(across * (before.width * c + before.height * s), width * c + height * s),
                               part(down * (before.width * s + before.height * c), width * s + height * c));
  return {std::max(1, ClampCoord(std::llround(width * fits))), std::max(1, ClampCoord(std::llround(height * fits)))};
}

void sizeMember(PageObject& member, const GroupSizing& sizing) {
  constexpr int LeastTextWidth = 80;
  const int angle = WrapAngle(std::int64_t(GetObjectRotation(&member)) - sizing.angle);
  if (LineData* line = member.as<LineData>(); line && sizing.angle != 0) {
    line->geometry = {sizing.mapped(line->geometry.start), sizing.mapped(line->geometry.end)};
    return updateAfterChange(member);
  }
  const bool straight = angle == 0 && sizing.angle == 0 && !member.isText();
  if (straight || member.as<LineData>() || (IsPageBox(&member) && sizing.angle == 0))
    return ResizeObjectRect(&member, sizing.from, sizing.to);

  const Point place = sizing.mapped(anchorOf(member));
  const ObjectRects before = objectRects(member);
  const Rect& old = before.visible;
  Size size = sizeWithin(sizing, {old.width(), old.height()}, angle);
  if (member.isText()) size.width = std::max(size.width, LeastTextWidth);
  if (IsPageBox(&member)) {
    const Point corner{place.x - size.width / 2, place.y - size.height / 2};
    return ResizeObjectRect(&member, old, {corner.x, corner.y, corner.x + size.width, corner.y + size.height});
  }
  const Rect visible{old.left, old.top, old.left + size.width, old.top + size.height};
  setObjectRects(member, {before.cropped() ? scaledRect(before.full, old, visible) : visible, visible});
  if (member.isText()) {
    setStoryColumnWidth(&member, size.width);
    modelHooks().measureText(member);
  }
  const Point now = anchorOf(member);
  OffsetObject(&member, std::int64_t(place.x) - now.x, std::int64_t(place.y) - now.y);
  updateAfterChange(member);
}

}  // namespace fv
