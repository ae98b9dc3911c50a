#include "text/flow/story_check.h"

#include <memory>
#include <utility>

#include "model/frames/frame_chains.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_kinds.h"
#include "model/publication.h"
#include "text/flow/story_flow.h"
#include "text/flow/text_parts.h"
#include "text/lines/frame_lines.h"

namespace fv {

namespace {

// The lines of a field stay together. A dropped capital may be higher than the column that it opens.
bool linesFit(PageObject* text, const Rect& column) {
  readPlacedLines(text);
  const std::vector<FrameLine> lines = frameLines(text);
  const TextData& data = *text->as<TextData>();
  return lines.empty() || data.origin.y + lines.back().baseline + lines.back().descent <= column.bottom ||
         StoryFieldKinds(data.words);
}

FlowFault checkColumns(StoryFlow& flow) {
  const PageObject* before = nullptr;
  const auto checkText = [&](PageObject* text) {
    const StoryWords& words = text->as<TextData>()->words;
    if (words.size() > StoryWords::MaxWords || words.size() < 3) return FlowFault::TextSize;
    if (continuesBlock(text) && !before) return FlowFault::PartAlone;
    before = text;
    return FlowFault::None;
  };
  for (int column = 0; column < flow.columnCount(); ++column) {
    const Rect area = flow.areaOf(column);
    bool first = true;
    for (PageObject* text : flow.textsOfColumn(column)) {
      if (const FlowFault fault = checkText(text); fault != FlowFault::None) return fault;
      if (TestFrameFlag(text, FrameFlags::FirstInColumn) != first) return FlowFault::ColumnStart;
      if (text->as<TextData>()->origin.x != area.left || !linesFit(text, area)) return FlowFault::LinesDoNotFit;
      first = false;
    }
  }
  for (PageObject* text : flow.overflow()) {
    if (const FlowFault fault = checkText(text); fault != FlowFault::None) return fault;
  }
  return FlowFault::None;
}

FlowFault checkFrames(const Publication& publication, const std::vector<FramePageId>& chain) {
  for (const FramePageId id : chain) {
    if (id != chain.back() && LocatePageObject(publication.overflowTexts, id)) return FlowFault::Overflow;
    int count = 0;
    const PageObject* before = nullptr;
    const FramePage& frame = *publication.frames.at(id);
    const Page* page = publication.pages.at(frame.pageSlot);
    if (!page || !page->list) continue;
    for (const PageObject& object : page->list->objects) {
      const TextData* text = object.as<TextData>();
      if (!text || text->framePageId != id) continue;
      ++count;
      if (text->previousFrame != (before ? before->id : NoObject)) return FlowFault::Overflow;
      before = &object;
    }
    if (count != frame.frameCount) return FlowFault::Overflow;
  }
  return FlowFault::None;
}

}  // namespace

// Each text object has link records of its own, so their numbers differ. Fields get their present values when their
// page is shown or placed, so the letters of others may be older.
StoryWords comparable(StoryWords words) {
  forEachStoryCode(words, [&words](StoryCode code, int place) {
    if (code == StoryCode::Hyperlink && words[place] != TextAttributes::NoHyperlink) words.set(place, 0);
    if (code != StoryCode::Field || codeArguments(words[place - 1]) == 0) return;
    words.erase(place - 1 + itemLength(words[place - 1]), words[place]);
    words.set(place, 0);
  });
  return words;
}

namespace {

std::vector<std::pair<int, StoryWords>> wordsInColumns(StoryFlow& flow) {
  std::vector<std::pair<int, StoryWords>> all;
  for (int column = 0; column < flow.columnCount(); ++column) {
    for (PageObject* text : flow.textsOfColumn(column)) {
      all.emplace_back(column, comparable(text->as<TextData>()->words));
    }
  }
  return all;
}

// Copies of the joined blocks are placed while the story's own texts stand aside.
bool isPlacedAsAfresh(Publication& publication, const std::vector<FramePageId>& chain) {
  FrameTable& frames = publication.frames;
  const HyperlinkTable links = publication.hyperlinks;  // placing gives the copies new ones
  struct Aside {
    OwnedObject text;
    ObjectChain* from;
    PageObject* before;
  };
  std::vector<PageObject*> texts;
  std::vector<std::pair<int, StoryWords>> placed;
  std::vector<int> counts;
  std::vector<std::unique_ptr<PageLock>> locks;  // the texts that stand aside belong to their pages
  {
    StoryFlow flow(publication, chain.front());
    texts = flow.texts();
    placed = wordsInColumns(flow);
    for (const FramePageId id : chain)
      locks.push_back(std::make_unique<PageLock>(publication.pages, frames.at(id)->pageSlot));
  }
  std::vector<Aside> aside;
  std::vector<OwnedObject> blocks;
  for (PageObject* text : texts) {
    if (!continuesBlock(text) || blocks.empty() || !appendPart(blocks.back().get(), text)) {
      blocks.push_back(duplicateObject(*text));
    }
  }
  for (PageObject* text : texts) {
    ObjectChain* from = text->chain();
    PageObject* before = text->previous();
    aside.push_back({from->take(*text), from, before});
  }
  for (const FramePageId id : chain) counts.push_back(std::exchange(frames.at(id)->frameCount, 0));
  std::vector<PageObject*> copies;
  for (OwnedObject& block : blocks) {
    TextData& data = *block->as<TextData>();
    data.framePageId = chain.back();
    data.frameFlags |= FrameFlags::Overflow;
    publication.overflowTexts.append(std::move(block));
  }
  bool same = false;
  {
    StoryFlow flow(publication, chain.front());
    flow.place(0, flow.columnCount() - 1);
    same = wordsInColumns(flow) == placed;
    copies = flow.texts();
  }
  for (PageObject* copy : copies) FreeObjectRecord(copy->chain()->take(*copy));
  while (!aside.empty()) {  // the last one first, so that each finds its neighbour
    Aside& each = aside.back();
    each.from->insertBefore(each.before ? each.before->next() : each.from->first(), std::move(each.text));
    aside.pop_back();
  }
  for (std::size_t i = 0; i < chain.size(); ++i) frames.at(chain[i])->frameCount = counts[i];
  publication.hyperlinks = links;
  return same;
}

}  // namespace

FlowFault CheckStoryFlow(Publication& publication, ChainKey key) {
  const FramePageId first = FindPageByMaster(publication.frames, key, 1);
  const std::vector<FramePageId> chain = chainOf(publication.frames, first);
  if (chain.empty()) return FlowFault::None;
  if (const FlowFault fault = checkFrames(publication, chain); fault != FlowFault::None) return fault;
  {
    StoryFlow flow(publication, first);
    if (const FlowFault fault = checkColumns(flow); fault != FlowFault::None) return fault;
  }
  return isPlacedAsAfresh(publication, chain) ? FlowFault::None : FlowFault::Partition;
}

}  // namespace fv
