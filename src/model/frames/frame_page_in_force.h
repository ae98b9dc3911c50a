// Which frame the user works in, and whose layout stands in the current layout record.
#pragma once

#include "model/frames/frame_pages.h"

namespace fv {

struct GoToPageFlags {
  enum { StoreLayout = 4, LoadPage = 0x40 };
};

// The id that was in force before; NoFramePage, and nothing changed, for an unknown one.
FramePageId GoToPage(FramePageId id, int flags = 0);
FramePageId GoToPage(FrameIndex index, int flags = 0);

struct SwitchFlags {
  enum { EvenWhenSelected = 1, WholeFrame = 2, NoRedraw = 4 };
};
void SwitchToPage(FramePageId id, int flags = 0);
enum class ScrollUntil { PartSeen, AllSeen };
void ScrollToPage(FramePageId id, ScrollUntil until = ScrollUntil::PartSeen);
void ScrollToPage(FrameIndex index, ScrollUntil until = ScrollUntil::PartSeen);

enum class LayoutCopy { FromReference = 0, ToReference = 1 };
void CopyPageLayout(FrameIndex index, LayoutCopy direction);
FrameIndex GetSelectedPageEntry();

// Before a page's list is written, copied or left: no frame's layout is saved as the page's.
void putPageLevelInForce();
// The same for a moment, in the middle of work on a frame.
class PageLevelScope {
 public:
  PageLevelScope();
  ~PageLevelScope();
  PageLevelScope(const PageLevelScope&) = delete;
  PageLevelScope& operator=(const PageLevelScope&) = delete;

 private:
  FramePageId before_;
};
// After the frame table was exchanged: the selected frame page may be gone.
void checkSelectedFramePage();

}  // namespace fv
