#include "drawing/view/view_area.h"

#include "drawing/view/invalidation.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_zoom.h"
#include "model/doors.h"
#include "model/objects/object_kinds.h"
#include "model/publication.h"
#include "platform/desktop/look/theme.h"
#include "shared/bar_host.h"
#include "shared/program_state.h"

namespace fv {

ViewArea& viewArea() { return session().part<ViewArea>(); }

Rect GetClientArea() { return programState().pageView ? programState().pageView.area() : Rect(); }

Rect GetVisibleArea() {
  Rect area = GetClientArea();
  if (viewArea().verticalRuler && viewArea().verticalRuler.isShown()) area.left += theme().measures.ruler;
  if (viewArea().horizontalRuler && viewArea().horizontalRuler.isShown()) area.top += theme().measures.ruler;
  return area;
}

void viewAreaChanged() {
  const Rect area = GetVisibleArea();
  const Point centre{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  ViewMapping& mapping = viewMapping();
  const bool moved = !(mapping.centre == centre);
  mapping.centre = centre;
  if (viewArea().currentZoomCommand == WholeSpread) return ZoomToFit();
  if (moved) SetZoom(mapping.zoom, mapping.origin);
}

static void showRuler(const Canvas& ruler, bool show) {
  if (!ruler || ruler.isShown() == show) return;
  ruler.show(show);
  viewAreaChanged();
}

void ShowHorizontalRuler(bool show) { showRuler(viewArea().horizontalRuler, show); }
void ShowVerticalRuler(bool show) { showRuler(viewArea().verticalRuler, show); }

void InvalidateView() { programState().pageView.invalidate(); }
void InvalidateView(const Region& region) { programState().pageView.invalidate(region); }

void InvalidateViewPolygon(std::span<const Point> points) {
  const Polygon corners(points.begin(), points.end());
  InvalidateView(Region::fromPolygon(corners, FillRule::Winding, GetClientArea()));
}

bool SetRedrawState(bool on) { return programState().pageView.setRedraw(on); }
bool redrawIsOn() { return programState().pageView.redraws(); }
void UpdateWindowImmediate() { programState().pageView.paintNow(); }

void RefreshStatusItem(int item) { barHost().refreshText(item); }

void RefreshPageView(ViewRefresh mode) {
  InvalidateView();
  RefreshStatusItem(501);
  RefreshStatusItem(500);
  if (mode == ViewRefresh::Later) return;
  UpdateWindowImmediate();
  if (mode == ViewRefresh::WithRulers) UpdateRulers(RulerUpdate::Selection);
}

static void releaseCaches(ObjectList& list, KeptDrawings which) {
  for (PageObject& object : list.objects) {
    if (which == KeptDrawings::OfAll || object.isText() == (which == KeptDrawings::OfTexts))
      DiscardObjectCache(&object);
  }
}

void ReleaseSpreadCaches(ObjectList* list, KeptDrawings which) {
  if (list) return releaseCaches(*list, which);
  const Publication* publication = openPublication();
  if (!publication) return;
  const SpreadPages pages = GetCurrentSpreadPages();
  for (PageNumber page = pages.first; page && page <= pages.last; ++page) {
    if (ObjectList* loaded = loadedList(page)) releaseCaches(*loaded, which);
  }
}

void ReleaseHighlightRegion(bool invalidate) {
  const Region region = std::exchange(viewArea().highlight, {});
  if (region.empty()) return;
  if (invalidate) InvalidateView(region);
  RedrawSelection();
}

}  // namespace fv
