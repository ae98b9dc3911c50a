#include "textedit/caret/story_steps.h"

#include <utility>
#include <vector>

#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "text/flow/frame_text_walks.h"
#include "text/flow/reflow_queue.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"
#include "textedit/edit_step.h"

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

static PageObject* turnTo(ObjectId id, PageNumber page) {
  const bool visited = shownPage().visit == PageVisit::Command && shownPage().userPage != page;
  if (PageObject* here = visited ? nullptr : FindPageObject(id)) return here;
  return turnPage(page) ? FindPageObject(id) : nullptr;
}

PageObject* turnToText(PageObject* text) {
  if (!text || !text->isText() || TestFrameFlag(text, FrameFlags::Overflow)) return nullptr;
  return turnTo(text->id, GetObjectPage(text));
}

PageObject* turnToBox(FramePageId id) {
  const FramePage* frame = framePage(id);
  return frame ? turnTo(frame->boxId, PageNumberFromIndex(openPublication()->pages, frame->pageSlot)) : nullptr;
}

void passColumnOn(PageObject* text) {
  PageObject* behind = textBehind(text);
  if (!behind) return;
  const bool sameFrame = behind->as<TextData>()->framePageId == text->as<TextData>()->framePageId;
  if (sameFrame && TestFrameFlag(text, FrameFlags::FirstInColumn) && !TestFrameFlag(behind, FrameFlags::Overflow)) {
    SetFrameFlag(behind, FrameFlags::FirstInColumn);
  }
  QueueFrameReflow(behind);
}

}  // namespace fv
