#include "text/flow/frame_text_walks.h"

#include <deque>

#include "model/frames/frame_chains.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "text/flow/story_flow.h"
#include "text/flow/text_parts.h"
#include "text/stories/story_cursor.h"

namespace fv {

// ---- Neighbours

namespace {

enum class Way { Back, On };

PageObject* neighbourInList(PageObject* text, Way way) {
  const TextData& data = *text->as<TextData>();
  const bool overflow = data.frameFlags & FrameFlags::Overflow;
  if (!isFrame(data.framePageId)) return nullptr;  // free text stands alone
  for (PageObject* other = text; (other = way == Way::On ? other->next() : other->previous());) {
    const TextData* found = other->as<TextData>();
    if (found && found->framePageId == data.framePageId && bool(found->frameFlags & FrameFlags::Overflow) == overflow) {
      return other;
    }
  }
  return nullptr;
}

PageObject* lastOverflow(const Publication& publication, FramePageId id) {
  PageObject* last = nullptr;
  for (PageObject* text = LocatePageObject(publication.overflowTexts, id); text; text = text->next()) {
    if (text->as<TextData>()->framePageId == id) last = text;
  }
  return last;
}

PageObject* textOnFrame(Publication& publication, FramePageId id, int which) {
  const FramePage* page = publication.frames.at(id);
  return page && page->frameCount > 0 ? FirstFrameOnPage(publication, id, which) : nullptr;
}

// The working copy of an edited text has no neighbours; the object in the list has them.
PageObject* inList(PageObject* text) { return text && !text->chain() ? objectBeside(text, text->id) : text; }

}  // namespace

PageObject* textBehind(PageObject* text) {
  text = inList(text);
  if (!text || !text->isText()) return nullptr;
  if (PageObject* next = neighbourInList(text, Way::On)) return next;
  Publication& publication = *publicationOf(text);
  const FrameTable& frames = publication.frames;
  FramePageId id = text->as<TextData>()->framePageId;
  if (!TestFrameFlag(text, FrameFlags::Overflow)) {
    if (PageObject* next = LocatePageObject(publication.overflowTexts, id)) return next;
  }
  const FramePage* page = frames.at(id);
  for (std::size_t steps = page ? frames.pages.size() : 0; steps > 0; --steps) {
    id = page->next;
    page = frames.at(id);
    if (!page) break;
    if (PageObject* next = textOnFrame(publication, id, FirstFrameFlags::First)) return next;
    if (PageObject* next = LocatePageObject(publication.overflowTexts, id)) return next;
  }
  return nullptr;
}

PageObject* textBefore(PageObject* text) {
  text = inList(text);
  if (!text || !text->isText()) return nullptr;
  if (PageObject* before = neighbourInList(text, Way::Back)) return before;
  Publication& publication = *publicationOf(text);
  const FrameTable& frames = publication.frames;
  FramePageId id = text->as<TextData>()->framePageId;
  if (TestFrameFlag(text, FrameFlags::Overflow)) {
    if (PageObject* before = textOnFrame(publication, id, FirstFrameFlags::Last)) return before;
  }
  const FramePage* page = frames.at(id);
  for (std::size_t steps = page ? frames.pages.size() : 0; steps > 0; --steps) {
    id = page->previous;
    page = frames.at(id);
    if (!page) break;
    if (PageObject* before = lastOverflow(publication, id)) return before;
    if (PageObject* before = textOnFrame(publication, id, FirstFrameFlags::Last)) return before;
  }
  return nullptr;
}

PageObject* lastTextOfStory(Publication& publication, FramePageId page) {
  const std::vector<FramePageId> chain = chainOf(publication.frames, page);
  for (auto id = chain.rbegin(); id != chain.rend(); ++id) {
    if (PageObject* text = lastOverflow(publication, *id)) return text;
    if (PageObject* text = textOnFrame(publication, *id, FirstFrameFlags::Last)) return text;
  }
  return nullptr;
}

static ListCount listAfterText(PageObject* text) {
  const TextReading reading(text);
  SetTextStateAttributes(*reading, reading->textStart);
  while (ApplyCursorWord(*reading) != WordKind::End) {
  }
  return listAfter(reading->cursor);
}

bool hasNumbers(const PageObject* text) {
  constexpr int Numbered = 2;
  const StoryWords& words = text->as<TextData>()->words;
  bool found = false;
  forEachStoryCode(words, [&](StoryCode code, int place) {
    found |= code == StoryCode::Bullet && place < words.size() && words[place] & Numbered;
  });
  return found;
}

void continueNumbers(PageObject* text) {
  std::vector<PageObject*> unknown;  // back to the text whose numbers begin anew
  std::deque<PageLock> locks;        // reading a page may push out those behind it
  for (PageObject* each = text; each && !each->parts.partIfPresent<ListBefore>(); each = textBefore(each)) {
    PageTable& pages = publicationOf(each)->pages;
    locks.emplace_back(pages, slotOfList(pages, listAround(each)));
    unknown.push_back(each);
    if (!hasNumbers(each)) break;
  }
  ListCount count;
  for (auto each = unknown.rbegin(); each != unknown.rend(); ++each) {
    if (each == unknown.rbegin()) {
      PageObject* before = hasNumbers(*each) ? textBefore(*each) : nullptr;
      count = before ? listAfterText(before) : ListCount();
    }
    (*each)->parts.part<ListBefore>().count = count;
    count = listAfterText(*each);
  }
}

PageObject* StoryFrameWalk(PageObject* text, StoryWalk where, bool acrossFrames) {
  if (!text || !text->isText()) return nullptr;
  const auto goesOn = [&](PageObject* from, PageObject* to) {
    if (!to || (!acrossFrames && to->as<TextData>()->framePageId != from->as<TextData>()->framePageId)) return false;
    return !TestFrameFlag(to, FrameFlags::Overflow) || acrossFrames;
  };
  if (where == StoryWalk::LastPart) {
    for (PageObject* next; (next = textBehind(text)) && goesOn(text, next) && continuesBlock(next);) text = next;
    return text;
  }
  while (where == StoryWalk::FirstOfStory || continuesBlock(text)) {
    PageObject* before = textBefore(text);
    if (!goesOn(text, before)) break;
    text = before;
  }
  return text;
}

}  // namespace fv
