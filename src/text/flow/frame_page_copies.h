// Frames with their text when they, or the pages they lie on, are copied, pasted or deleted.
#pragma once

#include "model/frames/frame_chains.h"

namespace fv {

// All of the frame page's chain goes: single frames, chains inside a group, chains on pages that go together.
bool IsChainWhollyAffected(Publication& publication, FramePageId page);

struct DropFrameFlags {
  enum { ByBox = 1, ByPage = 2, Unlink = 4, TakeOutOfChain = 8, PageDeleted = 0x20 };
};
// Frees a frame page. True when text was queued.
bool DropFramePage(Publication& publication, FramePageId page, int flags);
// For a box whose frame page was read from the clipboard, with the record of its chain.
FrameIndex pasteFramePage(Publication& publication, const FramePage& source, const ChainRecord* chain,
                          PageObject* newBox);
void MarkFrameForRelayout(PageObject* text);
void ParkTextFrame(PageObject* text);  // where texts stand that are not shown

// Real pages are copied in two steps: before their lists are, and when the copies have their places.
enum class PageCopyStep { Copy = 0, Finish = 1 };
void CopyPageRangeFrames(Publication& publication, PageNumber first, PageNumber last, PageNumber target,
                         PageCopyStep step);
// Between the two steps. Texts of a copied page do without those of their story that are not copied.
bool isCopiedWithPages(Publication& publication, FramePageId page);
void separateCopiedTexts(Publication& publication, ObjectList& copy);
void DropPageRangeFrames(Publication& publication, PageNumber first, PageNumber last);
// Whether a story with text goes with these pages that runs through several frames.
bool endsLinkedStory(Publication& publication, PageNumber first, PageNumber last);

}  // namespace fv
