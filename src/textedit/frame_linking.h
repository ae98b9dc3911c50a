// Frames are linked by clicks: first one with text, then the empty ones into which it is to run.
#pragma once

#include "model/frame_pages.h"

namespace fv {

void startFrameLinking();
void endFrameLinking();
bool isLinkingFrames();
// The frame that is continued next; none before the first click.
FramePageId linkSource();

// A press at the current point. False: it hit no frame that can be linked, and linking is over.
bool pressWhileLinking();

}  // namespace fv
