#include "drawing/view/view_zoom.h"

#include "drawing/picture_hooks.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_scroll.h"
#include "model/doors.h"
#include "model/edit_state.h"
#include "model/objects/geometry.h"
#include "model/objects/object_geometry.h"

namespace fv {

void SetZoom(int percent, Point origin) {
  ViewMapping& mapping = viewMapping();
  const int before = mapping.zoom;
  mapping.zoom = std::clamp(percent, ZoomMin, ZoomMax);
  mapping.origin = inReach(origin);
  if (mapping.zoom != before) ReleaseSpreadCaches();
  viewMoved();
  RefreshPageView(ViewRefresh::Later);
}

namespace {
struct ZoomStep {
  int command;
  int percent;
};
constexpr ZoomStep Steps[] = {{5407, 50}, {5416, 75}, {5409, 100}, {5411, 150}, {5412, 200}, {5417, 400}};
constexpr int CustomZoom = 5413;
}  // namespace

int zoomCommandOf(int percent) {
  const auto step = std::ranges::find(Steps, percent, &ZoomStep::percent);
  return step == std::end(Steps) || percent == 150 ? CustomZoom : step->command;
}

void ZoomToCommand(int commandOrPercent) {
  const auto step = std::ranges::find(Steps, commandOrPercent, &ZoomStep::command);
  const int percent = step == std::end(Steps) ? commandOrPercent : step->percent;
  if (percent > 0 && percent <= ZoomMax) SetZoom(percent, viewMapping().origin);
}

static constexpr int FitMargin = 5;  // pixels left free on every side

int zoomThatFits(const Rect& document, ZoomFit fit) {
  const Rect area = InflateRectClamped(GetVisibleArea(), -FitMargin, -FitMargin);
  const ViewMapping& mapping = viewMapping();
  const auto fitting = [](int pixels, double resolution, std::int64_t length) {
    return int(std::min<double>(ZoomMax, pixels * resolution / double(std::max<std::int64_t>(1, length))));
  };
  const int across = fitting(area.width(), mapping.resolutionX, std::int64_t(document.right) - document.left);
  const int down = fitting(area.height(), mapping.resolutionY, std::int64_t(document.bottom) - document.top);
  return fit == ZoomFit::Width ? across : fit == ZoomFit::Height ? down : std::min(across, down);
}

static Point middleOf(const Rect& rect) { return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2}; }

void ZoomToFit(ZoomFit fit) {
  const Rect spread = GetSpreadBounds();
  if (!spread.empty()) SetZoom(zoomThatFits(spread, fit), middleOf(spread));
}

void showResizedPages() {
  if (viewArea().currentZoomCommand == WholeSpread) ZoomToFit();
  RefreshStatusItem(501);
  RefreshPageView(ViewRefresh::WithRulers);
}

void ZoomOnObject(ObjectRef object, int percent, int flags) {
  if (!object) object = GetCurrentObject();
  const bool unturned = object.get() && !(flags & ZoomObjectFlags::TurnedBounds);
  const Rect bounds = !object    ? GetSpreadBounds()
                      : unturned ? GetObjectOuterRect(object.get(), true)
                                 : GetObjectBounds(object);
  const ViewMapping& mapping = viewMapping();
  const Rect visible = ScreenToDocRect(GetVisibleArea());
  if ((flags & ZoomObjectFlags::OnlyWhenHidden) && GetRectRelation(bounds, visible) == RectRelation::Inside) return;
  const bool fits = bounds.width() <= visible.width() && bounds.height() <= visible.height();
  if (percent == 0 || ((flags & ZoomObjectFlags::KeepZoomWhenItFits) && fits)) percent = mapping.zoom;
  const Point origin = flags & ZoomObjectFlags::KeepOrigin ? mapping.origin : middleOf(bounds);
  if (percent == mapping.zoom && origin == mapping.origin) return;
  viewArea().currentZoomCommand = zoomCommandOf(percent);
  SetZoom(percent, origin);
}

}  // namespace fv
