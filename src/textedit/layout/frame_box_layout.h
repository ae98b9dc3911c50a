// The columns of a frame, and its text, follow its box.
#pragma once

#include "model/frames/frame_pages.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_transforms.h"

namespace fv {

// Columns and gutters as they lie in the moved or sized box: the room around them and the gutters stay as wide as they
// are, the columns share what is left in their old proportion.
LayoutBlocks RelayoutPageGuides(const LayoutBlocks& before, const Rect& box);

// A frame is never sized below it.
Size MinimumPageBoxSize(const LayoutBlocks& layout);
// The box with the sides that a handle names at the point, within the limits of size and pasteboard.
Rect sizedBox(FramePageId frame, const Rect& box, int handle, Point point);

// Gives the frame its box and lays out its columns. Its text moves along at once where nothing is in its way, else it
// is queued to be placed. What text has to make room for it is known to the step that touched the frame.
void ApplyPageBoxChange(FramePageId frame, const Rect& box);

// As other commands change a frame: Add moves it by a way; Set moves its top left corner to a place or, while the
// command is to size, its dragged handle.
void MovePageBoxTo(PageObject& box, const Transform& transform, ChangeMode mode, const DragParams& params);

}  // namespace fv
