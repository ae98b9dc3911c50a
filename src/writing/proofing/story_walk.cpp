#include "writing/proofing/story_walk.h"

#include <algorithm>
#include <vector>

#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_lists.h"
#include "shared/busy_cursor.h"
#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "text/doors.h"
#include "text/stories/letter_scan.h"
#include "writing/stories/story_editing.h"

namespace fv {

namespace {

struct Story {
  PageNumber page;
  ObjectId text;
  FramePageId chain;  // its first frame; none: free text
};
struct StoryWalk {
  std::vector<Story> stories;  // still to be visited
};

Story storyOf(const PageObject& text, PageNumber page) {
  const FramePageId frame = text.as<TextData>()->framePageId;
  return {page, text.id, isFrame(frame) ? firstOfChain(frame) : NoFramePage};
}

bool isSame(const Story& a, const Story& b) { return a.chain == b.chain && (isFrame(a.chain) || a.text == b.text); }

// Members of groups and what belongs to master pages stand in these lists, too.
std::vector<Story> storiesOfPages(PageNumber page, bool onlyFirst) {
  const BusyScope busy;
  std::vector<Story> stories;
  for (; const ObjectList* list = GetPageObjects(page); ++page) {
    for (const PageObject& object : list->objects) {
      if (!object.isText() || !hasLetters(object.as<TextData>()->words)) continue;
      const Story story = storyOf(object, page);
      if (std::ranges::any_of(stories, [&](const Story& known) { return isSame(known, story); })) continue;
      stories.push_back(story);
      if (onlyFirst) return stories;
    }
  }
  return stories;
}

// The first one of a story in frames: when texts are placed anew, others may join it.
PageObject* textOf(const Story& story) {
  constexpr int First = FirstFrameFlags::First | FirstFrameFlags::SearchItsPage;
  if (PageObject* text = isFrame(story.chain) ? FirstFrameOnPage(story.chain, First) : nullptr) return text;
  GetPageObjects(story.page);
  return loadedText(story.text);
}

}  // namespace

bool isStoryAtHand() {
  const PageObject* text = textAtHand();
  return text && hasLetters(text->as<TextData>()->words);
}

ObjectId firstStory() {
  if (isStoryAtHand()) return textAtHand()->id;
  for (const PageNumber from : {shownPage().number, PageNumber(1)}) {
    const std::vector<Story> stories = storiesOfPages(from, true);
    if (!stories.empty()) return stories.front().text;
  }
  ShowMessageId(StringId::AllStoriesPublicationChecked, BoxOk | BoxInformation);
  return NoObject;
}

void beginStoryWalk() {
  std::vector<Story>& stories = session().part<StoryWalk>().stories;
  stories.clear();
  const PageObject* open = textAtHand();
  if (!open) return;
  const Story first = storyOf(*open, NoPage);
  stories = storiesOfPages(PageNumber(1), false);
  const auto here = std::ranges::find_if(stories, [&](const Story& story) { return isSame(story, first); });
  std::ranges::rotate(stories, here);
  if (here != stories.end()) stories.erase(stories.begin());
}

bool editNextStory() {
  std::vector<Story>& stories = session().part<StoryWalk>().stories;
  while (!stories.empty()) {
    const Story next = stories.front();
    stories.erase(stories.begin());
    if (const PageObject* text = textOf(next); text && editInstead(text->id)) return true;
  }
  return false;
}

}  // namespace fv
