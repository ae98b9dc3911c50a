// Guides belong to a page or to a frame on it. The layout of the frame in force stands in its page's record, and the
// page's own elsewhere: who reads or changes guides finds both here.
#pragma once

#include <vector>

#include "model/frames/frame_pages.h"

namespace fv {

struct GuideOwner {
  ObjectList* list = nullptr;     // the page; ruler guides are always its own
  FramePageId frame = PageLevel;  // or the frame on it

  bool isFrame() const { return fv::isFrame(frame); }
  friend bool operator==(const GuideOwner&, const GuideOwner&) = default;
};

GuideOwner frameOwner(FramePageId frame);
std::vector<GuideOwner> framesOn(ObjectList* list);  // those that can be taken there

const LayoutBlocks& layoutOf(const GuideOwner& owner);
// The frame's box object and its text are the caller's.
void setLayout(const GuideOwner& owner, const LayoutBlocks& layout);

// The widths that the columns keep grow by what their sides have gained.
void followSides(LayoutBlocks& layout, const LayoutBlocks& before);

// The pages shown now.
std::vector<ObjectList*> spreadLists();

}  // namespace fv
