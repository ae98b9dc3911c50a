#include "model/frames/frame_chains.h"

#include <algorithm>
#include <utility>

#include "model/edit_state.h"
#include "model/frames/text_objects.h"
#include "model/identifiers.h"
#include "model/pages/page_table.h"
#include "model/publication.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr int MaxChainName = 20;
static constexpr ChainKey FreeRecord{-1};

static std::string untitledName() { return std::string(LoadStringRes(StringId::Untitled).substr(0, MaxChainName)); }

ChainRecord& FindMasterPage(FrameTable& table, ChainKey key) {
  std::vector<ChainRecord>& chains = table.chains;
  const auto known = std::ranges::find(chains, key, &ChainRecord::key);
  if (known != chains.end()) return *known;
  auto free = std::ranges::find(chains, FreeRecord, &ChainRecord::key);
  if (free == chains.end()) free = chains.emplace(free);
  return *free = ChainRecord{.name = untitledName(), .key = key, .flags = ChainFlags::InUse, .image = {}};
}

ChainRecord* chainRecord(FrameTable& table, ChainKey key) {
  if (key.value <= 0) return nullptr;
  const auto record = std::ranges::find(table.chains, key, &ChainRecord::key);
  return record == table.chains.end() ? nullptr : &*record;
}

static void freeUnusedChain(FrameTable& table, ChainKey key) {
  ChainRecord* record = chainRecord(table, key);
  bool used = false;
  table.forEachUsed([&](FrameIndex, const FramePage& page) { used |= page.chainKey == key; });
  if (record && !used) record->key = FreeRecord;
}

static void takeOutOfChain(FrameTable& table, FramePage& page) {
  if (FramePage* before = table.at(page.previous)) before->next = page.next;
  if (FramePage* behind = table.at(page.next)) behind->previous = page.previous;
  page.next = page.previous = NoFramePage;
}

void LinkFramePages(FrameTable& table, FrameIndex after, FrameIndex index) {
  FramePage* before = table.at(after);
  FramePage* page = table.at(index);
  if (!before || !page || before == page || after < FirstFrameIndex || index < FirstFrameIndex) return;
  const ChainKey left = page->chainKey;
  takeOutOfChain(table, *page);
  if (FramePage* behind = table.at(before->next)) {
    behind->previous = page->id;
    page->next = behind->id;
  }
  before->next = page->id;
  page->previous = before->id;
  page->chainKey = before->chainKey;
  if (left != page->chainKey) freeUnusedChain(table, left);
}

void UnlinkFramePage(FrameTable& table, FrameIndex index) {
  FramePage* page = table.at(index);
  if (!page || index < FirstFrameIndex) return;
  takeOutOfChain(table, *page);
  const ChainKey left = std::exchange(page->chainKey, NoChain);
  freeUnusedChain(table, left);
}

void InitFramePageRecord(FrameTable& table, FramePage& page, PageSlot slot, const ChainRecord* chain,
                         InitFramePage mode) {
  if (mode != InitFramePage::CopyInChain) page.frameCount = 0;
  page.pageSlot = slot;
  if (mode == InitFramePage::CopyInChain) {
    page.next = remapped(page.next);
    page.previous = remapped(page.previous);
  } else {
    page.next = page.previous = NoFramePage;
  }
  page.id = isRemapping() ? remapped(page.id) : nextFramePageId(table);
  const bool translates = isRemapping() && mode == InitFramePage::CopyInChain;
  page.chainKey = translates ? remapped(page.chainKey) : nextChainKey(table);

  const std::optional<ChainRecord> source = chain ? std::optional(*chain) : std::nullopt;  // the table may grow
  ChainRecord& record = FindMasterPage(table, page.chainKey);
  if (!source) return;
  record = *source;
  record.key = page.chainKey;
  if (mode == InitFramePage::NewChain) record.name = untitledName();
}

ChainKey PageMasterId(const FrameTable& table, FramePageId id) {
  const FramePage* page = table.at(id);
  return page ? page->chainKey : NoChain;
}

namespace {

using Link = FramePageId FramePage::*;

// The frame page to which a link leads; none when it leads nowhere. Both sides agree then. Freed ones are passed over.
FramePage* follow(FrameTable& table, FramePage& page, Link link, Link back) {
  const auto isFree = [](const FramePage* each) { return each && each->flags & FramePageFlags::Free; };
  FramePage* other = table.at(table.find(page.*link));
  for (std::size_t steps = table.pages.size(); isFree(other); --steps) {
    other = steps > 0 ? table.at(table.find(other->*link)) : nullptr;
  }
  if (other && page.*link == other->id && other->*back == page.id) return other;
  const FramePage* third = other ? table.at(table.find(other->*back)) : nullptr;
  const bool taken = third && third != &page && !isFree(third) && third->*link == other->id;
  if (other == &page || taken || !other) {
    page.*link = NoFramePage;
    return nullptr;
  }
  page.*link = other->id;
  other->*back = page.id;
  return other;
}

}  // namespace

std::vector<FrameIndex> placesOfChain(FrameTable& table, FramePageId id) {
  std::vector<FrameIndex> chain;
  FramePage* const page = table.at(id);
  if (!page || page->flags & FramePageFlags::Free) return chain;

  FramePage* first = page;
  FramePage* foremost = page;  // in the table
  while (FramePage* previous = follow(table, *first, &FramePage::previous, &FramePage::next)) {
    first = previous;
    foremost = std::min(foremost, first);
    if (first != page) continue;
    first = foremost;  // a ring: it begins with the frame that was made first
    table.at(first->previous)->next = NoFramePage;
    first->previous = NoFramePage;
    break;
  }
  for (FramePage* each = first; each; each = follow(table, *each, &FramePage::next, &FramePage::previous)) {
    chain.emplace_back(each - table.pages.data());
  }
  return chain;
}

std::vector<FramePageId> chainOf(FrameTable& table, FramePageId id) {
  std::vector<FramePageId> chain;
  for (const FrameIndex index : placesOfChain(table, id)) chain.push_back(table.at(index)->id);
  return chain;
}

// The last frame page that links lead to; rings end the walk.
static const FramePage* endOfChain(const FrameTable& table, const FramePage* page, FramePageId FramePage::*link) {
  for (std::size_t steps = table.pages.size(); steps > 0; --steps) {
    const FramePage* next = table.at(page->*link);
    if (!next || (next->flags & FramePageFlags::Free)) break;
    page = next;
  }
  return page;
}

FramePageId FindPageByMaster(const FrameTable& table, ChainKey key, int direction) {
  const FramePage* any = nullptr;
  if (key.value <= 0) return NoFramePage;
  for (const FramePage& page : table.pages) {
    const bool used = !(page.flags & FramePageFlags::Free) && (direction == 0 || (page.flags & FramePageFlags::InUse));
    if (!any && used && page.chainKey == key) any = &page;
  }
  if (!any) return NoFramePage;
  if (direction == 0) return any->id;
  return endOfChain(table, any, direction > 0 ? &FramePage::previous : &FramePage::next)->id;
}

FramePageId firstOfChain(const FrameTable& table, FramePageId id) {
  const FramePage* page = table.at(id);
  return page ? endOfChain(table, page, &FramePage::previous)->id : NoFramePage;
}

static bool holdsLetters(const PageObject& text) {
  const PageObject* edited = editState().copy.get();
  const bool isEdited = edited && edited->id == text.id && edited->isText();
  const StoryWords& words = (isEdited ? *edited : text).as<TextData>()->words;
  for (int i = 0; i < words.size(); i += itemLength(words[i])) {
    if (!(words[i] & 0x8000)) return true;
  }
  return false;
}

// A click into an empty frame makes a text without a letter; the frame is as empty as before.
static bool hasOnlyAnEmptyText(const PageTable& pages, const FramePage& page) {
  const Page* of = pages.at(page.pageSlot);
  if (page.frameCount != 1 || !of || !of->list) return false;
  return std::ranges::none_of(of->list->objects, [&](const PageObject& object) {
    return object.isText() && framePageOf(&object) == page.id && holdsLetters(object);
  });
}

// Text for which no frame has room, as its last frame keeps it.
static bool overflows(const ObjectChain& overflow, const FramePage& last) {
  return last.flags & FramePageFlags::LayoutPending || std::ranges::any_of(overflow, [&last](const PageObject& text) {
           return framePageOf(&text) == last.id && holdsLetters(text);
         });
}

TextTargetState GetTextTargetState(const Publication& publication, FrameIndex index) {
  const FrameTable& table = publication.frames;
  const FramePage* page = index < FirstFrameIndex ? nullptr : table.at(index);
  if (!page || (page->flags & FramePageFlags::Free)) return {};

  const FramePage *lastWithText = nullptr, *firstWithText = nullptr;
  const FramePage* last = page;
  const FramePage* first = table.at(firstOfChain(table, page->id));
  std::size_t steps = table.pages.size();
  for (const FramePage* each = first; each && steps-- > 0; each = table.at(each->next)) {
    if (each->frameCount > 0) {
      lastWithText = each;
      if (!firstWithText) firstWithText = each;
    }
    last = each;
  }
  const ObjectChain& hidden = publication.overflowTexts;
  const bool leftOver = overflows(hidden, *last) || (lastWithText && overflows(hidden, *lastWithText));
  if (leftOver && !lastWithText) lastWithText = last;
  if (!leftOver && lastWithText && firstWithText == lastWithText &&
      hasOnlyAnEmptyText(publication.pages, *lastWithText))
    lastWithText = nullptr;
  const FramePageId target = lastWithText ? lastWithText->id : first->id;
  const bool alone = first == last;
  if (!lastWithText) {
    const std::uint32_t empty = alone ? TextTarget::AloneEmpty | TextTarget::MayBegin : TextTarget::LinkedEmpty;
    return {empty | TextTarget::NeedsPlacing, index, target};
  }
  std::uint32_t state = TextTarget::MayBeEntered | TextTarget::HoldsText;
  if (alone) {
    state |= TextTarget::MayBegin | (leftOver ? TextTarget::AloneOverflows : TextTarget::AloneFits);
  } else if (page == first && page->frameCount > 0) {
    state |= TextTarget::FirstWithText;
  } else if (page == lastWithText) {
    state |= leftOver ? TextTarget::LastOverflows : TextTarget::LastFits;
  } else {
    state |= page->frameCount > 0 ? TextTarget::MiddleWithText : TextTarget::BehindText;
  }
  return {state, index, target};
}

}  // namespace fv
