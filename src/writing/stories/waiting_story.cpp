#include "writing/stories/waiting_story.h"

#include <memory>
#include <utility>

#include "frame/program/minute_timer.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/shown_page.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/flow/frame_text_walks.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/stories/returned_blocks.h"
#include "textedit/stories/story_transfer.h"

namespace fv {

namespace {

// Whoever lets go of it, as a choice that ends with Escape does, leads to the question.
struct WaitingStory {
  WrittenStory written;
  bool placed = false;
  ~WaitingStory();
};

struct WaitingText {
  std::optional<SavedStory> saved;
};

// What was let go of, until the user is asked.
WrittenStory& storyWithoutPlace() {
  static WrittenStory written;
  return written;
}

WaitingStory::~WaitingStory() {
  if (placed) return;
  storyWithoutPlace() = std::move(written);
  post([] {
    if (openPublication()) giveUpStory();
  });
}

}  // namespace

const std::optional<SavedStory>& savedWaitingStory() { return session().part<WaitingText>().saved; }

void forgetSavedStory() {
  session().part<WaitingText>() = {};
  removeSavedStory();
}

bool placeStory(const WrittenStory& written, const ImportPlace& where) {
  if (!placeNewStory(written.blocks, where)) return false;
  if (written.title != LoadStringRes(StringId::Untitled)) nameStory(framePageOf(editedText()), written.title);
  // Behind another text the beginning is shown.
  PageObject* first = editedText();
  const StoryPlace caret = first && !textBefore(first) ? placeBehind(first, written.caret) : StoryPlace();
  if (PageObject* text = FindPageObject(caret.text)) EnterTextAtWord(text, caret.word);
  forgetSavedStory();
  return true;
}

void choosePlaceForStory(WrittenStory written) {
  session().part<WaitingText>().saved = written.saved;
  if (isAutosaveWanted()) RunAutosave();
  const auto story = std::make_shared<WaitingStory>(std::move(written));
  choosePlaceForText([story](const ImportPlace& where) { story->placed = placeStory(story->written, where); }, {});
}

bool giveUpStory() {
  WrittenStory written = std::exchange(storyWithoutPlace(), {});
  if (written.blocks.empty()) return true;
  if (ShowMessageId(StringId::LoseAllTextScribolt, BoxYesNo | BoxQuestion | BoxSecondDefault) == BoxAnswer::Yes) {
    forgetSavedStory();
    return true;
  }
  choosePlaceForStory(std::move(written));
  return false;
}

}  // namespace fv
