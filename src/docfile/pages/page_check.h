// Whether the objects of a page fit together: links between texts, wrap outlines, frame boxes and pictures.
#pragma once

#include "model/objects/object_lists.h"

namespace fv {

struct Publication;
struct ShownPage;

// The numbers are told to users, who pass them on.
enum class PageFault : int {
  None = 1,
  NextIsPrevious = 8,
  PreviousIsNext = 9,
  OutlineWithoutOwner = 10,
  PictureKind = 12,
  OutlineMissing = 14,
  PictureWithoutEntry = 19,
  ChainThroughFreeFrame = 20,
  FrameUnknown = 21,
  NoList = -18,
};
// Cuts chains of frames that lead back into themselves.
PageFault ValidatePageObjects(Publication& publication, ObjectList* list);

// The user hears of a damaged page once, and once when it is whole again.
PageFault CheckPageObjects(Publication& publication, ObjectList* list, PageNumber page, bool report);

}  // namespace fv
