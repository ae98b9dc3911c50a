// Frames are linked by clicks: first one with text, then the empty ones into which it is to run.
#pragma once

#include "drawing/view_marks.h"
#include "model/frame_pages.h"

namespace fv {

// A frame without text leaves it to the first click where the text comes from.
void startFrameLinking(FramePageId from);
void endFrameLinking();
bool isLinkingFrames();
// The frame that is continued next; none before the first click.
FramePageId linkSource();

// How frames look that can be linked.
MarkDrawer linkableMarks(std::vector<Rect> boxes);

// A press at the current point. False: it hit no frame that can be linked, and linking is over.
bool pressWhileLinking();

}  // namespace fv
