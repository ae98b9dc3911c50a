// The window through which the pages are seen: its areas, its invalid region and its redraw switch.
#pragma once

#include <optional>
#include <span>

#include "model/objects/object_lists.h"
#include "platform/desktop/windows/canvas.h"

namespace fv {

inline constexpr int WholeSpread = 5414;

struct ViewArea {
  Canvas horizontalRuler;
  Canvas verticalRuler;
  int currentZoomCommand = WholeSpread;
  Point spreadCentre;  // of the pages shown last
  Point rulerOrigin;   // of the rulers' zero point, from the top left of the page
  Region highlight;    // device pixels that a held key has marked
};
ViewArea& viewArea();

// In the page view's own pixels: all of it without the scroll bars, and the same without the rulers that are shown.
Rect GetClientArea();
Rect GetVisibleArea();
// The view has another size, or a ruler came or went.
void viewAreaChanged();

void ShowHorizontalRuler(bool show);
void ShowVerticalRuler(bool show);

void InvalidateView();
void InvalidateView(const Region& region);
void InvalidateViewPolygon(std::span<const Point> points);

// Off, nothing is painted and the invalid region grows. The state before.
bool SetRedrawState(bool on);
bool redrawIsOn();
// Paints the invalid region now, whole and without looking at input.
void UpdateWindowImmediate();

enum class ViewRefresh { Later = -1, Now = 0, WithRulers = 1 };
void RefreshPageView(ViewRefresh mode);
void RefreshStatusItem(int item);  // of the status line: 500 the zoom, 501 the page

// Drops what drawing keeps of the objects of a page, or of all pages shown.
enum class KeptDrawings { OfAll, OfPictures, OfTexts };
void ReleaseSpreadCaches(ObjectList* list = nullptr, KeptDrawings which = KeptDrawings::OfAll);

void ReleaseHighlightRegion(bool invalidate);

}  // namespace fv
