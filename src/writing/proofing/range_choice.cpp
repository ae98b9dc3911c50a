/*
 * Shows one of two sets of radio buttons, for parts of a story or for whole stories, and turns the
 * choice into a CheckRange and back. Which set is visible is the only record of the kind of
 * question, so one of the offer functions must run before a range is chosen or read.
 */
#include "writing/proofing/range_choice.h"

#include "writing/proofing/story_walk.h"
#include "writing/stories/story_window.h"

namespace fv {

// The order counts: 31 to 34 are one set, 35 and 36 the other, and both are used as ranges.
enum Item { SelectedText = 31, WholeStory = 32, FromCaret = 33, AllStories = 34, ThisStory = 35, EveryStory = 36 };

static void showChoice(const Dialog& dialog, bool ofParts) {
  for (int id = SelectedText; id <= EveryStory; ++id) dialog.item(id).show((id < ThisStory) == ofParts);
}

void offerStories(const Dialog& dialog) {
  showChoice(dialog, false);
  const bool hasText = isStoryAtHand();
  dialog.item(ThisStory).enable(hasText);
  // Without a story at hand its button is disabled, so all stories are chosen.
  chooseRange(dialog, {.allStories = !hasText});
}

void offerParts(const Dialog& dialog, PassRange usual) {
  showChoice(dialog, true);
  // A story editor must be open, as the pointer is used unchecked.
  const StoryEditor& editor = *openEditor();
  const bool isAtStart = editor.isAtStart();
  dialog.item(SelectedText).enable(editor.hasSelection());
  dialog.item(FromCaret).enable(!isAtStart);
  // At the start, "from the caret" is the whole story and its button is disabled.
  const bool isWhole = usual == PassRange::FromCaret && isAtStart;
  chooseRange(dialog, {editor.hasSelection() ? PassRange::Selection : isWhole ? PassRange::WholeStory : usual});
}

void chooseRange(const Dialog& dialog, const CheckRange& range) {
  if (dialog.item(EveryStory).isVisible()) {
    return dialog.checkRadio(ThisStory, EveryStory, range.allStories ? EveryStory : ThisStory);
  }
  const int part = range.part == PassRange::Selection   ? SelectedText
                   : range.part == PassRange::FromCaret ? FromCaret
                                                        : WholeStory;
  dialog.checkRadio(SelectedText, AllStories, range.allStories ? int(AllStories) : part);
}

CheckRange chosenRange(const Dialog& dialog) {
  if (dialog.item(EveryStory).isVisible()) return {.allStories = dialog.item(EveryStory).checked() == 1};
  switch (dialog.checkedRadio(SelectedText, AllStories)) {
    case SelectedText:
      return {PassRange::Selection};
    case FromCaret:
      return {PassRange::FromCaret};
    case AllStories:
      return {.allStories = true};
    default:
      return {};
  }
}

}  // namespace fv
