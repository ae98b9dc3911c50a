#include "model/frame_chains.h"

#include <algorithm>
#include <utility>

#include "model/edit_state.h"
#include "model/identifiers.h"
#include "model/page_table.h"
#include "model/publication.h"
#include "model/text_objects.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr int MaxChainName = 20;
static constexpr ChainKey FreeRecord{-1};

static std::string untitledName() { return std::string(LoadStringRes(StringId::Untitled).substr(0, MaxChainName)); }

int FindMasterPage(Publication* publication, ChainKey key, bool* found) {
  if (found) *found = false;
  if (!publication) return -1;
  std::vector<ChainRecord>& chains = publication->frames.chains;
  auto record = std::ranges::find(chains, key, &ChainRecord::key);
  if (record != chains.end()) {
    if (found) *found = true;
  } else {
    record = std::ranges::find(chains, FreeRecord, &ChainRecord::key);
    if (record == chains.end()) record = chains.emplace(chains.end());
    *record = ChainRecord{.name = untitledName(), .key = key, .flags = ChainFlags::InUse, .image = {}};
  }
  return int(record - chains.begin());
}

ChainRecord* chainRecord(ChainKey key) {
  FrameTable* table = frameTable();
  if (!table || key.value <= 0) return nullptr;
  const auto record = std::ranges::find(table->chains, key, &ChainRecord::key);
  return record == table->chains.end() ? nullptr : &*record;
}

static void freeUnusedChain(ChainKey key) {
  ChainRecord* record = chainRecord(key);
  bool used = false;
  frameTable()->forEachUsed([&](FrameIndex, const FramePage& page) { used |= page.chainKey == key; });
  if (record && !used) record->key = FreeRecord;
}

static void takeOutOfChain(FramePage& page) {
  if (FramePage* before = framePage(page.previous)) before->next = page.next;
  if (FramePage* behind = framePage(page.next)) behind->previous = page.previous;
  page.next = page.previous = NoFramePage;
}

void LinkFramePages(FrameIndex after, FrameIndex index) {
  FramePage* before = framePage(after);
  FramePage* page = framePage(index);
  if (!before || !page || before == page || after < FirstFrameIndex || index < FirstFrameIndex) return;
  const ChainKey left = page->chainKey;
  takeOutOfChain(*page);
  if (FramePage* behind = framePage(before->next)) {
    behind->previous = page->id;
    page->next = behind->id;
  }
  before->next = page->id;
  page->previous = before->id;
  page->chainKey = before->chainKey;
  if (left != page->chainKey) freeUnusedChain(left);
}

void UnlinkFramePage(FrameIndex index) {
  FramePage* page = framePage(index);
  if (!page || index < FirstFrameIndex) return;
  takeOutOfChain(*page);
  const ChainKey left = std::exchange(page->chainKey, NoChain);
  freeUnusedChain(left);
}

void InitFramePageRecord(FramePage& page, ChainRecord* chain, InitFramePage mode) {
  page.frameCount = mode == InitFramePage::CopyInChain ? page.frameCount : 0;
  if (mode == InitFramePage::Detach) {
    page.next = page.previous = NoFramePage;
    page.chainKey = NoChain;
    if (!chain) return;
    chain->flags &= ~ChainFlags::InUse;
    chain->name = untitledName();
    return;
  }
  Publication* publication = openPublication();
  if (!publication) return;
  page.pageSlot = slotOfList(shownList());
  if (mode == InitFramePage::CopyInChain) {
    page.next = remapped(page.next);
    page.previous = remapped(page.previous);
  } else {
    page.next = page.previous = NoFramePage;
  }
  page.id = isRemapping() ? remapped(page.id) : nextFramePageId(*publication);
  page.chainKey = isRemapping() ? remapped(page.chainKey) : nextChainKey(*publication);

  const std::optional<ChainRecord> source = chain ? std::optional(*chain) : std::nullopt;  // the table may grow
  ChainRecord& record = publication->frames.chains[FindMasterPage(publication, page.chainKey)];
  if (!source) return;
  record = *source;
  record.key = page.chainKey;
  if (mode == InitFramePage::NewChain) record.name = untitledName();
}

ChainKey PageMasterId(FramePageId id) {
  const FramePage* page = framePage(id);
  return page ? page->chainKey : NoChain;
}

// The last frame page that links lead to; rings end the walk.
static const FramePage* endOfChain(const FramePage* page, FramePageId FramePage::*link) {
  for (std::size_t steps = frameTable()->pages.size(); steps > 0; --steps) {
    const FramePage* next = framePage(page->*link);
    if (!next || (next->flags & FramePageFlags::Free)) break;
    page = next;
  }
  return page;
}

FramePageId FindPageByMaster(ChainKey key, int direction) {
  FrameTable* table = frameTable();
  const FramePage* any = nullptr;
  if (!table || key.value <= 0) return NoFramePage;
  table->forEachUsed([&](FrameIndex, const FramePage& page) {
    if (!any && page.chainKey == key && (direction == 0 || (page.flags & FramePageFlags::InUse))) any = &page;
  });
  if (!any) return NoFramePage;
  if (direction == 0) return any->id;
  return endOfChain(any, direction > 0 ? &FramePage::previous : &FramePage::next)->id;
}

FramePageId firstOfChain(FramePageId id) {
  const FramePage* page = framePage(id);
  return page ? endOfChain(page, &FramePage::previous)->id : NoFramePage;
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
static bool hasOnlyAnEmptyText(const FramePage& page) {
  const Page* of = openPublication()->pages.at(page.pageSlot);
  if (page.frameCount != 1 || !of || !of->list) return false;
  return std::ranges::none_of(of->list->objects, [&](const PageObject& object) {
    return object.isText() && framePageOf(&object) == page.id && holdsLetters(object);
  });
}

// Text for which no frame has room, as its last frame keeps it.
static bool holdsHiddenText(FramePageId id) {
  const PageObject* text = LocatePageObject(id);
  while (text && (framePageOf(text) != id || !holdsLetters(*text))) text = NextPublicationObject(text);
  return text;
}

TextTargetState GetTextTargetState(FrameIndex index, std::uint32_t flag) {
  if (!index) index = FindPageIndex(shownPage().selectedFrame);
  const FramePage* page = index < FirstFrameIndex ? nullptr : framePage(index);
  if (!page || (page->flags & FramePageFlags::Free)) return {flag & TextTarget::AloneEmpty, NoFrameIndex, NoFramePage};

  const FramePage *lastWithText = nullptr, *firstWithText = nullptr;
  const FramePage* last = page;
  const FramePage* first = framePage(firstOfChain(page->id));
  std::size_t steps = frameTable()->pages.size();
  for (const FramePage* each = first; each && steps-- > 0; each = framePage(each->next)) {
    if (each->frameCount > 0) {
      lastWithText = each;
      if (!firstWithText) firstWithText = each;
    }
    last = each;
  }
  const bool overflows = holdsHiddenText(last->id) || (lastWithText && holdsHiddenText(lastWithText->id));
  if (overflows && !lastWithText) lastWithText = last;
  if (!overflows && lastWithText && firstWithText == lastWithText && hasOnlyAnEmptyText(*lastWithText))
    lastWithText = nullptr;
  const FramePageId target = lastWithText ? lastWithText->id : first->id;
  const bool alone = first == last;
  if (!lastWithText) {
    const std::uint32_t empty = alone ? TextTarget::AloneEmpty | TextTarget::MayBegin : TextTarget::LinkedEmpty;
    return {empty | TextTarget::NeedsPlacing, index, target};
  }
  std::uint32_t state = TextTarget::MayBeEntered | TextTarget::HoldsText;
  if (alone) {
    state |= TextTarget::MayBegin | (overflows ? TextTarget::AloneOverflows : TextTarget::AloneFits);
  } else if (page == first && page->frameCount > 0) {
    state |= TextTarget::FirstWithText;
  } else if (page == lastWithText) {
    state |= overflows ? TextTarget::LastOverflows : TextTarget::LastFits;
  } else {
    state |= page->frameCount > 0 ? TextTarget::MiddleWithText : TextTarget::BehindText;
  }
  return {state, index, target};
}

}  // namespace fv
