// How large the pages are shown.
#pragma once

#include "model/objects/objects.h"

namespace fv {

inline constexpr int ZoomMin = 10;
inline constexpr int ZoomMax = 400;

// The one place that changes the zoom: caches, scroll bars, rulers and page follow.
void SetZoom(int percent, Point origin);

void ZoomToCommand(int commandOrPercent);
int zoomCommandOf(int percent);  // whose menu item carries the check mark

enum class ZoomFit { Whole, Height, Width };
int zoomThatFits(const Rect& document, ZoomFit fit = ZoomFit::Whole);
void ZoomToFit(ZoomFit fit = ZoomFit::Whole);
void showResizedPages();  // those that were seen whole stay so

// Centres on the object, unless the flags say otherwise.
struct ZoomObjectFlags {
  enum { Centre = 1, OnlyWhenHidden = 2, KeepOrigin = 4, KeepZoomWhenItFits = 8, TurnedBounds = 0x10 };
};
// No object: the current one, without one the spread. 0 percent keeps the zoom.
void ZoomOnObject(ObjectRef object, int percent, int flags);

}  // namespace fv
