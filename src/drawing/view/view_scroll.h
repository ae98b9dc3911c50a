// Which part of the pasteboard is shown.
#pragma once

#include "drawing/view/drag.h"
#include "model/frames/frame_page_in_force.h"

namespace fv {

Point onPasteboard(Point point);  // or the nearest place on it
Point inReach(Point origin);      // the nearest one to which the view can go

// Whether the view moved.
bool ScrollViewBy(int pixelsX, int pixelsY);
bool ScrollViewTo(Point origin);
// From the event of a scroll bar: the new left or top edge in document units.
void scrollBarMoved(bool horizontal, int position);
void UpdateScrollBars();
// Scroll bars, rulers and whoever else shows a part of the view follow it.
void viewMoved();

// Until some of it lies in the visible area, or the whole of it where it fits.
void scrollToRect(const Rect& document, ScrollUntil until = ScrollUntil::AllSeen);
void scrollToFrame(FramePageId page, ScrollUntil until);

// When the point, or the foot of the line of text that begins there, lies outside the view: at most a quarter of it.
bool AutoScrollPageView(Point document, int lineHeight = 0);

// For the steps of a drag: as long as the pointer is held at the edge the view goes on, if the user wants it, and the
// drag is stepped.
void scrollAtEdge(FreeAxes axes = FreeAxes::Both);
void endScrollAtEdge();

}  // namespace fv
