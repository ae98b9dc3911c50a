#include "textedit/caret/story_steps.h"

#include <utility>
#include <vector>

#include "docfile/doors.h"
#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "text/flow/frame_text_walks.h"
#include "text/flow/reflow_queue.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

namespace fv {

bool turnPage(PageNumber page) {
  PageNumber& userPage = shownPage().userPage;
  const PageNumber before = std::exchange(userPage, page);
  if (!page || !GoToObject(page, VisitMode::User)) {
    userPage = before;
    return false;
  }
  savePageForUndo(slotOfList(shownList()));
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

PageObject* StateToNextFrame(TextState& state) {
  PageObject* next = state.object ? textBehind(state.object) : nullptr;
  if (!next) return nullptr;
  InitTextState(state, next);
  CursorToTextStart(state);
  return next;
}

namespace {
// Where a letter of the word stands.
struct LetterPlace {
  ObjectId text;
  std::int32_t word;
};
}  // namespace

// Of each letter of the word in order; fewer when something else stands there.
static std::vector<LetterPlace> findWord(PageObject* text, std::int32_t from, std::string_view word) {
  std::vector<LetterPlace> places;
  const TextReading reading(text);
  CursorToWord(*reading, from);
  while (places.size() < word.size()) {
    const StoryWord at = reading->cursor.word;
    if (!(at & 0x8000)) {
      if (textCharacter(at) != std::uint8_t(word[places.size()])) break;
      places.push_back({reading->object->id, reading->cursor.position});
    } else if (isBreak(*reading, BreakKind::Cut)) {
      if (!StateToNextFrame(*reading)) break;
      continue;
    } else if (IsBreakCode(*reading)) {
      break;
    }
    AdvanceCursorWord(*reading);
  }
  return places;
}

bool ReplaceWordAcrossFrames(TextState& state, std::string_view before, std::string_view after) {
  PageObject* text = state.object;
  if (!text || before.empty()) return false;
  const std::vector<LetterPlace> places = findWord(text, state.cursor.position, before);
  if (places.size() < before.size()) return false;
  if (storyRoom(state) < int(after.size())) return false;

  // The letters of the first text take the new word, those behind it go.
  std::size_t here = 0;
  while (here < places.size() && places[here].text == text->id) ++here;
  for (std::size_t i = places.size(); i-- > here;) {
    PageObject* other = ObjectItemOf(places[i].text);
    if (!other) continue;
    const TextReading reading(other);
    RemoveStoryWords(*reading, places[i].word, 1);
    QueueFrameReflow(other, places[i].word);
  }
  const std::int32_t first = places.front().word;
  for (std::size_t i = here; i-- > 0;) RemoveStoryWords(state, places[i].word, 1);
  state.cursor.position = first;
  ClassifyStoryWord(state);
  for (const char letter : after) PutStoryChar(state, std::uint8_t(letter));
  if (!QueueReflowIfAuto(text)) MeasureFrameText(text);
  return true;
}

}  // namespace fv
