#include "dialogs/pages/page_numbering.h"

#include <algorithm>
#include <limits>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/pages/page_table.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

enum Item : int { FirstStyle = 101, LastStyle = 105, FirstNumber = 107 };

// By their buttons.
static constexpr std::uint16_t Styles[] = {PageFlags::Arabic, PageFlags::Roman | PageFlags::UpperCase, PageFlags::Roman,
                                           PageFlags::Alphabetic | PageFlags::UpperCase, PageFlags::Alphabetic};

PendingPageNumbering& pendingPageNumbering() { return session().part<PendingPageNumbering>(); }

static PageNumbering numberingInForce() {
  const Publication& publication = *openPublication();
  const Page* page = publication.pages.at(PageIndexFromNumber(publication.pages, shownPage().number));
  return {std::uint16_t(page->flags & PageFlags::NumberStyle), publication.firstPageNumber};
}

static bool openPageNumbering(const Dialog& dialog) {
  const PageNumbering now = pendingPageNumbering().chosen.value_or(numberingInForce());
  const auto style = std::ranges::find(Styles, now.style);
  const int button = style == std::end(Styles) ? 0 : int(style - Styles);
  dialog.checkRadio(FirstStyle, LastStyle, FirstStyle + button);
  DlgSetItemInt(dialog, FirstNumber, now.first == 0 ? 1 : now.first);
  return true;
}

static void keepPageNumbering(const Dialog& dialog) {
  using Stored = std::numeric_limits<std::int16_t>;
  const std::optional<int> first = DlgGetItemInt(dialog, FirstNumber);
  if (!first || *first < Stored::min() || *first > Stored::max()) {
    refuseField(dialog, FirstNumber, StringId::InvalidInput);
    return;
  }
  const int button = dialog.checkedRadio(FirstStyle, LastStyle);
  pendingPageNumbering().chosen = {Styles[button - FirstStyle], *first};
  dialog.close(DialogOk);
}

static void handlePageNumbering(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == DialogOk) return keepPageNumbering(dialog);
  if (id == DialogCancel) return dialog.close(DialogCancel);
  if (id >= FirstStyle && id <= LastStyle) dialog.checkRadio(FirstStyle, LastStyle, id);
}

void registerPageNumbering() {
  registerDialogs({DialogId::PageNumbering}, {.opening = openPageNumbering, .command = handlePageNumbering});
}

}  // namespace fv
