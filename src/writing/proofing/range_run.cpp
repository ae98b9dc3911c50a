/*
 * Takes a pass over its range: to the end of the story, then from its start if the user agrees,
 * then through the other stories if those were asked for.
 */
#include "writing/proofing/range_run.h"

#include <utility>

#include "shared/message_boxes.h"
#include "shared/string_ids.h"
#include "writing/proofing/story_walk.h"
#include "writing/stories/story_window.h"

namespace fv {

void RangeRun::begin(const CheckRange& range, PassUnit unit) {
  StoryEditor& editor = *openEditor();
  range_ = range;
  asked_ = editor.isAtStart();  // nothing stands before it
  editor.beforeTool();
  // The editor answers with the part it really took, and goOn() goes by that.
  range_.part = editor.beginPass(range.part, unit);
  if (range.allStories) beginStoryWalk();
}

bool RangeRun::goOn(const Dialog& asking) {
  // The exchange lets the question come once only; the next time the way leads straight to the
  // next story.
  if (range_.part == PassRange::FromCaret && !std::exchange(asked_, true)) {
    const Window owner = asking.isVisible() ? asking.window() : editorWindow();
    if (ShowMessageId(StringId::EndStoryReachedContinue, BoxYesNo | BoxQuestion, {}, owner) == BoxAnswer::Yes) {
      openEditor()->restartPass();
      return true;
    }
  }
  return range_.allStories && editNextStory();
}

void RangeRun::repeat() {
  openEditor()->repeatPass();
  if (range_.allStories) beginStoryWalk();
}

}  // namespace fv
