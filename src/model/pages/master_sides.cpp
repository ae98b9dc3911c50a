#include "model/pages/master_sides.h"

#include "model/frames/frame_pages.h"
#include "model/objects/geometry.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "model/pages/page_numbers.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"

namespace fv {

bool IsLeftHandPage(const Publication& publication, PageNumber page) {
  return (publication.facingPages() || publication.differentMasters()) && DisplayPageNumber(publication, page) % 2 == 0;
}

bool showsTwoPages(const Publication& publication, PageNumber page) {
  if (!publication.facingPages()) return false;
  return IsPageInRange(publication.pages, IsLeftHandPage(publication, page) ? page + 1 : page - 1);
}

MasterView masterOfPage(const Publication& publication, PageNumber page) {
  return publication.differentMasters() && IsLeftHandPage(publication, page) ? MasterView::Left : MasterView::Right;
}

const PageObject* decidingObject(const PageObject* object) {
  for (int steps = 0; object && steps < 8; ++steps) {  // a damaged file may lead round in a circle
    const PageObject* next = nullptr;
    if (const OutlineData* outline = object->as<OutlineData>()) {
      next = objectBeside(object, outline->ownerId);
    } else if (const PageObject* group = lastingGroup(object)) {
      next = group;
    } else if (IsPageTextFrame(object)) {
      next = frameBoxOf(object);
    } else if (HasLinkedObject(object)) {
      next = GetLinkedObject(object).get();
    }
    if (!next) break;
    object = next;
  }
  return object;
}

static MasterView sideOf(const PageObject& object) {
  return object.objectFlags & ObjectFlags::LeftMaster    ? MasterView::Left
         : object.objectFlags & ObjectFlags::RightMaster ? MasterView::Right
                                                         : MasterView::Page;
}

MasterView GetMasterPageSide(const PageObject* object) {
  if (const OutlineData* outline = object ? object->as<OutlineData>() : nullptr) {
    if (const PageObject* owner = objectBeside(object, outline->ownerId)) object = owner;
  }
  return object ? sideOf(*object) : MasterView::Page;
}

bool repeatsOnPages(const PageObject* object) { return object && sideOf(*decidingObject(object)) != MasterView::Page; }

bool IsObjectInMasterView(const Publication& publication, const PageObject* object) {
  if (!object || IsObjectOffPage(object, OffPage::Library)) return false;
  const MasterView view = viewWords().masterView, side = GetMasterPageSide(object);
  return side == view || (view != MasterView::Page && side != MasterView::Page && publication.facingPages() &&
                          publication.differentMasters());
}

// Two pages side by side meet in the middle.
static bool isOnOtherPage(const Rect& bounds, const Rect& page, const ObjectList& list) {
  const Publication* publication = list.publication;
  return publication && showsTwoPages(*publication, PageNumberOfList(publication->pages, &list)) &&
         !areDisjoint(bounds, {-page.right, page.top, -page.left, page.bottom});
}

bool IsObjectOffPage(const PageObject* object, OffPage mode) {
  if (!object || GetMasterPageSide(object) != MasterView::Page) return false;
  const auto isOfPortfolio = [](const PageObject* each) {
    const FramePage* frame = frameOf(each);
    return frame && frame->flags & FramePageFlags::Portfolio;
  };
  const PageObject* judged = decidingObject(object);
  if (mode == OffPage::Library && (isOfPortfolio(object) || (IsPageBox(judged) && isOfPortfolio(judged)))) return true;
  const bool portfolio = judged->objectFlags & ObjectFlags::Portfolio;
  if (mode == OffPage::Library || portfolio) return portfolio && mode == OffPage::Library;
  const ObjectList* list = listOf(judged);
  if (!list || judged->isOutline()) return false;
  const Rect page = GetListDefaults(*list).rect();
  return areDisjoint(judged->bounds, page) &&
         isOnOtherPage(judged->bounds, page, *list) == (mode == OffPage::OtherPage);
}

// Beside a page that stands alone is more room than beside two. What needs it would lose its place if it went along.
static bool staysBesidePage(const PageObject& object) {
  if (object.objectFlags & ObjectFlags::StaysWithPage) return true;
  const ObjectList& list = *listOf(&object);
  const Publication* publication = list.publication;
  if (!publication || !publication->facingPages()) return false;
  const Rect page = GetListDefaults(list).rect();
  const bool isBeside = object.bounds.bottom > page.top && object.bounds.top < page.bottom;  // not above or below
  const Rect besideTwo = offsetRect(object.bounds, page.left < 0 ? page.width() : -page.width(), 0);
  return isBeside && !FitRectToPasteboard(besideTwo).fits &&
         !showsTwoPages(*publication, PageNumberOfList(publication->pages, &list));
}

bool isOfMaster(const PageObject& object) { return GetMasterPageSide(&object) != MasterView::Page; }
bool isOfPasteboard(const PageObject& object) {
  return IsObjectOffPage(&object, OffPage::Pasteboard) && !staysBesidePage(*decidingObject(&object));
}
bool isOfLibrary(const PageObject& object) { return IsObjectOffPage(&object, OffPage::Library); }

bool belongsToNoPage(const PageObject& object) {
  return isOfMaster(object) || isOfPasteboard(object) || isOfLibrary(object);
}

static bool isSeenFrom(MasterView view, const Publication& publication, PageNumber page, const PageObject& object) {
  const MasterView side = sideOf(*decidingObject(&object));
  if (view != MasterView::Page) return side == view;
  if (side == MasterView::Page) return true;
  if (const ObjectList* list = loadedList(publication.pages, page);
      list && !(list->listFlags & ListFlags::ShowsMasters))
    return false;
  return side == masterOfPage(publication, page);
}

bool IsObjectInView(const Publication& publication, PageNumber page, const PageObject* object) {
  return object && isSeenFrom(viewWords().masterView, publication, page, *object);
}

bool standsBesideText(const Publication& publication, PageNumber page, const PageObject* object,
                      const PageObject* text) {
  if (isOfLibrary(*object) || isOfLibrary(*text)) return false;
  return isSeenFrom(sideOf(*decidingObject(text)), publication, page, *object);
}

}  // namespace fv
