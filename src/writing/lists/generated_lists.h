// Lists that are made from the texts of all pages: where they stand, and how their entries come there. Entries show the
// numbers of their pages as fields, which follow when pages come and go.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "model/frames/frame_pages.h"
#include "writing/lists/list_choices.h"

namespace fv {

// The first frame of the list; none while the publication has no such list.
FramePageId FindGeneratedPage(GeneratedList list);
// The frames that the selected one is linked with can take a list: they stand on a page and hold no text.
bool isEmptySequenceSelected();

// Texts that readers find on the pages, in the order of these; those of master pages and of generated lists are none.
void forEachListedText(const std::function<void(PageObject& text, PageSlot page)>& visit);

enum class ListResult { Built, NothingToList, NoRoom };

struct ListEntry {
  std::string text;  // letters of stories
  const PageObject* style = nullptr;
  std::vector<PageSlot> pages;
};
// In one undo step; what the list held before goes. The user stays on his page. Nothing changes unless it is built;
// there may be no room for its pages.
ListResult PlaceGeneratedList(GeneratedList list, const ListChoices& choices, const std::vector<ListEntry>& entries);

}  // namespace fv
