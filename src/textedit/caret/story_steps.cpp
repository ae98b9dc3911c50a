#include "textedit/caret/story_steps.h"

#include <algorithm>
#include <utility>

#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_queries.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "text/doors.h"
#include "text/flow/frame_text_walks.h"
#include "text/flow/reflow_queue.h"
#include "text/flow/text_places.h"
#include "textedit/edit_step.h"
#include "textedit/guides/guide_layouts.h"

namespace fv {

bool turnPage(PageNumber page) {
  PageNumber& userPage = shownPage().userPage;
  const PageNumber before = std::exchange(userPage, page);
  if (!page || !GoToObject(page, VisitMode::User)) {
    userPage = before;
    return false;
  }
  EditStep::touchPage(shownList());
  return true;
}

PageObject* turnToText(PageObject* text) {
  if (!text || isLeftOver(text)) return nullptr;
  const PageNumber page = GetObjectPage(text);
  const bool visited = shownPage().visit == PageVisit::Command && shownPage().userPage != page;
  if (PageObject* here = visited ? nullptr : FindPageObject(text->id)) return here;
  // Turning the page ends the editing, and what waits is placed then: another text object may hold this one's words.
  const TrackedPosition start = TrackPosition(text, 0);
  const bool turned = turnPage(page);
  const PageObject* found = PositionOf(start).text;
  forgetPosition(start);
  return turned && found ? FindPageObject(found->id) : nullptr;
}

bool isLeftOver(const PageObject* text) { return TestFrameFlag(text, FrameFlags::Overflow); }

PageObject* outermostText(FramePageId frame, StoryEnd end) {
  const bool last = end == StoryEnd::Last;
  std::vector<FramePageId> frames = chainOf(frame);
  if (last) std::ranges::reverse(frames);
  const auto shown = std::ranges::find_if(frames, [](FramePageId each) { return framePage(each)->frameCount > 0; });
  const int which = (last ? FirstFrameFlags::Last : FirstFrameFlags::First) | FirstFrameFlags::SearchItsPage;
  return shown == frames.end() ? nullptr : FirstFrameOnPage(*shown, which);
}

std::vector<PageObject*> storyInView(FramePageId frame) {
  std::vector<PageObject*> texts;
  for (ObjectList* page : spreadLists()) {
    for (PageObject& object : page->objects) {
      if (IsPageTextFrame(&object) && PageMasterId(framePageOf(&object)) == PageMasterId(frame))
        texts.push_back(&object);
    }
  }
  return texts;
}

void passColumnOn(PageObject* text) {
  PageObject* behind = textBehind(text);
  if (!behind) return;
  const bool sameFrame = behind->as<TextData>()->framePageId == text->as<TextData>()->framePageId;
  if (sameFrame && TestFrameFlag(text, FrameFlags::FirstInColumn) && !isLeftOver(behind))
    SetFrameFlag(behind, FrameFlags::FirstInColumn);
  QueueFrameReflow(behind);
}

}  // namespace fv
