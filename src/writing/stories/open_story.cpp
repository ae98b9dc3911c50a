#include "writing/stories/open_story.h"

#include "model/doors.h"
#include "model/frames/frame_chains.h"

namespace fv {

void nameStory(FramePageId frame, const std::string& title) {
  ChainRecord* chain = chainRecord(PageMasterId(frame));
  if (!chain || chain->name == title) return;
  chain->name = title;
  MarkModified();
}

}  // namespace fv
