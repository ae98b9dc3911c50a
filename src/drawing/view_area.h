// The window through which the pages are seen: its areas, its invalid region and its redraw switch.
#pragma once

#include <optional>
#include <span>

#include "model/object_lists.h"
#include "platform/canvas.h"

namespace fv {

inline constexpr int RulerThickness = 18;

struct ViewArea {
  Canvas horizontalRuler;
  Canvas verticalRuler;
  int currentZoomCommand = 5414;  // 5414: the whole spread is shown
  int pageNavWord = 0;
  bool pagesTakenApart = false;
  Point rulerOrigin;  // of the rulers' zero point, from the top left of the page
  bool paintingNow = false;
  Region highlight;  // device pixels that a search under a held key has marked
  std::optional<Rect> trackingRect;
};
ViewArea& viewArea();

// In the page view's own pixels: all of it without the scroll bars, and the same without the rulers that are shown.
Rect GetClientArea();
Rect GetVisibleArea();

void ShowHorizontalRuler(bool show);
void ShowVerticalRuler(bool show);

void InvalidateView();
void InvalidateView(const Rect& rect);
void InvalidateView(const Region& region);
void InvalidateViewPolygon(std::span<const Point> points);
void ValidateView();
void ValidateView(const Rect& rect);

// Off, nothing is painted and the invalid region grows. The state before.
bool SetRedrawState(bool on);
bool redrawIsOn();
// Paints the invalid region now, whole and without looking at input.
void UpdateWindowImmediate();
void UpdateWindowImmediate(const Canvas& canvas);

enum class ViewRefresh { Later = -1, Now = 0, WithRulers = 1 };
void RefreshPageView(ViewRefresh mode);

// Drops what drawing keeps of the objects of a page, or of all pages shown.
enum class KeepTexts { No, Yes };
void ReleaseSpreadCaches(ObjectList* list = nullptr, KeepTexts texts = KeepTexts::No);

void ReleaseHighlightRegion(bool invalidate);

// A frame of that width over everything; drawn a second time it is gone.
void DrawDragRect(const Rect& rect, int width);
void EraseTrackingRect();

}  // namespace fv
