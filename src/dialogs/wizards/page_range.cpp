/*
 * Fills, enables and reads the two fields for a range of pages. The fields hold numbers as the
 * publication displays them, whereas the range that comes back counts pages from 1.
 */
#include "dialogs/wizards/page_range.h"

#include "model/doors.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"

namespace fv {

void openPageRange(const Dialog& page) {
  for (const int field : {PageRangeItem::From, PageRangeItem::To})
    DlgSetItemInt(page, field, DisplayPageNumber(shownPage().number));
  enablePageRange(page);
}

void enablePageRange(const Dialog& page) {
  const bool listed = page.item(PageRangeItem::Listed).checked() == 1;
  for (const int item : {PageRangeItem::FromLabel, PageRangeItem::From, PageRangeItem::ToLabel, PageRangeItem::To})
    page.item(item).enable(listed);
  if (listed) page.item(PageRangeItem::From).focus();
}

std::optional<PageRange> readPageRange(const Dialog& page) {
  const PageNumber first(1), last(openPublication()->pages.pageCount());
  // Text left in the fields is not looked at here, so it cannot be refused.
  if (page.item(PageRangeItem::Listed).checked() != 1) return PageRange{first, last};
  const auto read = [&](int field, PageNumber least) -> std::optional<PageNumber> {
    const std::optional<int> typed = DlgGetItemInt(page, field);
    // Where page 1 is displayed as 5, a typed 7 means page 7 - 5 + 1 = 3. The 64 bits keep the
    // subtraction from overflowing at extreme input.
    const PageNumber number(typed ? std::int64_t(*typed) - DisplayPageNumber(first) + 1 : 0);
    if (typed && number >= least && number <= last) return number;
    refuseField(page, field, StringId::InvalidInput);
    return std::nullopt;
  };
  const std::optional<PageNumber> from = read(PageRangeItem::From, first);
  // Read only after a good first number, which is its lower bound. So one attempt refuses one
  // field at most.
  const std::optional<PageNumber> to = from ? read(PageRangeItem::To, *from) : std::nullopt;
  return to ? std::optional(PageRange{*from, *to}) : std::nullopt;
}

}  // namespace fv
