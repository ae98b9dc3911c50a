#include "model/pages/page_table.h"

#include <algorithm>

#include "model/hooks.h"
#include "model/publication.h"

namespace fv {

void PageTable::renumber() {
  for (Page& page : slots) page.number = NoPage;
  for (std::size_t i = 0; i < order.size(); ++i) slots[order[i].value].number = PageNumber(std::int64_t(i) + 1);
  // The page shown keeps its list, wherever it stands now.
  ShownPage& shown = shownPage();
  if (!shown.publication || &shown.publication->pages != this) return;
  for (const Page& page : slots) {
    if (page.number && page.list && page.list.get() == shown.list) shown.number = page.number;
  }
}

bool IsPageInRange(const PageTable& table, PageNumber number) {
  return number.value >= 1 && number.value <= table.pageCount();
}

PageSlot PageIndexFromNumber(const PageTable& table, PageNumber number) {
  return IsPageInRange(table, number) ? table.order[number.value - 1] : NoPageSlot;
}

PageNumber PageNumberFromIndex(const PageTable& table, PageSlot slot) {
  const Page* page = table.at(slot);
  return page && page->number ? page->number : PageNumber(-1);
}

PageSlot slotOfList(const PageTable& table, const ObjectList* list) {
  if (!list) return NoPageSlot;
  const auto found = std::ranges::find_if(table.slots, [&](const Page& page) { return page.list.get() == list; });
  return found == table.slots.end() ? NoPageSlot : PageSlot(found - table.slots.begin());
}

PageNumber PageNumberOfList(const PageTable& table, const ObjectList* list) {
  return PageNumberFromIndex(table, slotOfList(table, list));
}

bool PageTableFlag(PageTable& table, PageNumber number, std::uint16_t mask, FlagOp op) {
  if (op != FlagOp::Test && mask <= PageFlags::Arabic) {
    for (Page& page : table.slots) {
      page.flags = std::uint16_t((page.flags & ~PageFlags::NumberStyle) | (op == FlagOp::Set ? mask : 0));
    }
    op = FlagOp::Test;
  }
  Page* page = table.at(PageIndexFromNumber(table, number));
  return page && applyFlag(page->flags, mask, op);
}

void TerminatePageChain(PageTable& table, PageSlot head, std::span<const std::int16_t> next, int pageCount,
                        const std::vector<bool>& hasPage) {
  std::vector<bool> taken(table.slots.size());
  const auto isFree = [&](std::int64_t slot) {
    return slot >= 0 && slot < std::int64_t(taken.size()) && !taken[slot] && table.pageCount() < pageCount;
  };
  const auto take = [&](std::int64_t slot) {
    taken[slot] = true;
    table.order.push_back(PageSlot(slot));
  };
  pageCount = std::min(pageCount, MaxPages);
  table.order.clear();
  for (std::int64_t slot = head.value; isFree(slot); slot = slot < std::int64_t(next.size()) ? next[slot] : -1) {
    take(slot);
  }
  for (std::size_t slot = 0; slot < hasPage.size(); ++slot) {
    if (hasPage[slot] && isFree(std::int64_t(slot))) take(std::int64_t(slot));
  }
  table.renumber();
}

std::vector<std::int16_t> nextSlots(const PageTable& table) {
  std::vector<std::int16_t> next(table.slots.size(), -1);
  for (int i = 0; i + 1 < table.pageCount(); ++i) next[table.order[i].value] = std::int16_t(table.order[i + 1].value);
  return next;
}

PageSlot InsertPageSlot(PageTable& table, OwnedList list, PagePlace where, PageNumber number) {
  if (!HasRoomForObjects(table, 1)) return NoPageSlot;
  if (where == PagePlace::Before && !IsPageInRange(table, number)) where = PagePlace::Last;
  const auto free = std::ranges::find_if(table.slots, [](const Page& page) {
    return !page.number && !page.list && !(page.flags & PageFlags::InUndoStep);
  });
  const PageSlot slot(free - table.slots.begin());
  if (free == table.slots.end()) table.slots.emplace_back();
  Page& page = table.slots[slot.value];
  page = Page();
  page.list = std::move(list);
  if (!table.order.empty()) page.flags = table.at(table.order.front())->flags & PageFlags::NumberStyle;
  const auto place = where == PagePlace::First  ? table.order.begin()
                     : where == PagePlace::Last ? table.order.end()
                                                : table.order.begin() + (number.value - 1);
  table.order.insert(place, slot);
  table.renumber();
  return slot;
}

void MovePage(PageTable& table, PageNumber from, PageNumber to) {
  if (!IsPageInRange(table, from) || !IsPageInRange(table, to)) return;
  const auto place = [&](PageNumber number) { return table.order.begin() + (number.value - 1); };
  if (from < to) {
    std::rotate(place(from), place(from) + 1, place(to) + 1);
  } else {
    std::rotate(place(to), place(from), place(from) + 1);
  }
  table.renumber();
}

bool FreePageSlot(Publication& publication, PageSlot slot, bool deleteStorage) {
  Page* page = publication.pages.at(slot);
  if (!page) return true;
  if (page->list && page->locks > 0) return false;
  FreeListHead(std::move(page->list), deleteStorage ? UseCounts::Lower : UseCounts::Keep);
  page->locks = 0;
  if (deleteStorage) modelHooks().deletePageStorage(publication, slot);
  return true;
}

void removeFromOrder(PageTable& table, PageSlot slot) {
  std::erase(table.order, slot);
  table.renumber();
}

bool HasRoomForObjects(const PageTable& table, int pages) { return table.pageCount() + pages <= MaxPages; }

void AdjustPageLock(PageTable& table, PageSlot slot, bool lock) {
  Page* page = table.at(slot);
  if (page && page->list) page->locks = std::max(0, page->locks + (lock ? 1 : -1));
}

PageLock::PageLock(PageTable& table, PageSlot slot) : table_(table), slot_(slot) { AdjustPageLock(table, slot, true); }
PageLock::~PageLock() { AdjustPageLock(table_, slot_, false); }

}  // namespace fv
