#include "textedit/pages_before.h"

#include <algorithm>

#include "model/objects/groups.h"
#include "model/objects/object_lists.h"
#include "model/pages/master_sides.h"
#include "model/publication.h"

namespace fv {

// Groups that exist only while their members are selected come and go, and what belongs to no page with the page shown.
static bool isOfPage(const PageObject& object) { return !isMultipleSelection(&object) && !belongsToNoPage(object); }

PagesBefore::PagesBefore(const Publication& publication) {
  for (const PageSlot slot : publication.pages.order) {
    const Page* page = publication.pages.at(slot);
    if (!page || !page->list || page->flags & PageFlags::InUndoStep) continue;
    Objects objects;
    for (const PageObject& object : page->list->objects) {
      if (isOfPage(object)) objects.emplace_back(object.id, object.data);
    }
    pages_.emplace_back(slot, std::move(objects));
  }
}

bool PagesBefore::allKept(const Publication& publication) const {
  return std::ranges::all_of(pages_, [&publication](const auto& before) {
    const Page* page = publication.pages.at(before.first);
    if (!page || !page->list || page->flags & PageFlags::InUndoStep) return true;
    auto next = before.second.begin();
    for (const PageObject& object : page->list->objects) {
      if (!isOfPage(object)) continue;
      if (next == before.second.end() || next->first != object.id || !(next->second == object.data)) return false;
      ++next;
    }
    return next == before.second.end();
  });
}

}  // namespace fv
