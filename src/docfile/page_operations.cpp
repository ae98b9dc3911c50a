#include "docfile/page_operations.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "docfile/file_hooks.h"
#include "docfile/held_objects.h"
#include "docfile/page_cache.h"
#include "docfile/page_storages.h"
#include "docfile/undo_steps.h"
#include "drawing/spread_layout.h"
#include "model/frame_pages.h"
#include "model/identifiers.h"
#include "model/master_sides.h"
#include "model/page_visits.h"
#include "model/publication.h"
#include "shared/busy_cursor.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"
#include "text/frame_page_copies.h"
#include "text/page_fields.h"
#include "text/reflow_queue.h"

namespace fv {

namespace {

PageTable& pageTable() { return openPublication()->pages; }
PageNumber behindLast() { return PageNumber(pageTable().pageCount() + 1); }

struct RunningPageWork {
  int depth = 0;
};

bool isWhole() { return session().part<RunningPageWork>().depth == 0; }

// When all is in its place again, master objects too.
struct FieldsAfterwards {
  ~FieldsAfterwards() {
    if (!isWhole()) return;
    refreshFieldsInView(AllFields);
    RunPendingReflow(ViewUpdate::Later);
  }
};

enum class UndoSteps { Kept, Cleared };

// Pages stand for themselves while they are moved: the user's page is found again by its slot, as a rule no step can be
// taken back, and master objects are held aside. What is done in several steps takes the pages apart once.
class PageWork {
 public:
  explicit PageWork(UndoSteps steps = UndoSteps::Cleared)
      : userSlot_(PageIndexFromNumber(pageTable(), shownPage().userPage)) {
    fileHooks().endEdit();
    if (steps == UndoSteps::Cleared) UndoControl(UndoOperation::Clear);
    held_.emplace();  // what was selected together has come apart by now, beside the page and on it
    if (isWhole()) RearrangePages(PageArrangement::TakeApart);
    ++session().part<RunningPageWork>().depth;
  }
  ~PageWork() {
    PageNumber user = PageNumberFromIndex(pageTable(), userSlot_);
    if (!IsPageInRange(pageTable(), user)) user = shownPage().number;
    shownPage().userPage = user;
    GoToObject(user, VisitMode::Command);
    --session().part<RunningPageWork>().depth;
    if (isWhole()) RearrangePages(PageArrangement::LayOut);
    MarkModified();
  }
  PageWork(const PageWork&) = delete;
  PageWork& operator=(const PageWork&) = delete;

  void showInstead(PageSlot slot) { userSlot_ = slot; }

 private:
  PageSlot userSlot_;
  FieldsAfterwards fields_;
  BusyScope busy_;
  UndoPause pause_;
  std::optional<WithoutHeldObjects> held_;
};

// New pages are made behind the last one and then go to their place.
void moveFromEnd(int count, PageNumber to) {
  const PageNumber first = behindLast() - count;
  for (int i = 0; i < count; ++i) MovePage(pageTable(), first + i, to + i);
}

// Left and right pages have their own layout: the page shown, or its neighbour, serves as the pattern.
PageNumber patternFor(PageNumber page, PageNumber shown) {
  if (!openPublication()->differentMasters() || IsLeftHandPage(page) == IsLeftHandPage(shown)) return shown;
  const PageNumber neighbour = shown == PageNumber(1) ? PageNumber(2) : shown - 1;
  return IsPageInRange(pageTable(), neighbour) ? neighbour : shown;
}

OwnedList blankPageLike(PageNumber pattern) {
  const ObjectList* from = GetPageObjects(pattern);
  OwnedList list = NewObjectList(from);
  if (from) list->layout = from->layout;
  return list;
}

// The copies of frame pages were made first; now their boxes have their numbers.
OwnedList copyWithFrames(ObjectList& page) {
  OwnedList copy = copyPage(page, IsChainWhollyAffected);
  for (const PageObject& object : copy->objects) {
    if (FramePage* frame = IsPageBox(&object) ? framePage(BoxPageId(&object)) : nullptr) frame->boxId = object.id;
  }
  return copy;
}

void removePage(PageSlot slot) {
  const PageNumber number = PageNumberFromIndex(pageTable(), slot);
  // In memory, so that the pictures that it uses are counted down.
  LoadPage(NoPage, number, LoadMode::Visit);
  if (Page* page = pageTable().at(slot)) page->locks = 0;
  FreePageSlot(pageTable(), slot, true);
  removeFromOrder(pageTable(), slot);
}

}  // namespace

bool InsertBlankPages(int count, PageNumber at) {
  if (!openPublication() || count <= 0 || !HasRoomForObjects(pageTable(), count)) return false;
  const ProgressScope progress(StringId::AddingPages, count + 1);
  const PageWork work;
  const PageNumber shown = shownPage().number;
  for (int i = 0; i < count; ++i) {
    SwapOutPage(behindLast(), blankPageLike(patternFor(at + i, shown)));
    SetProgress(-1);
  }
  moveFromEnd(count, at);
  return true;
}

bool AppendBlankPage() {
  if (!openPublication() || !HasRoomForObjects(pageTable(), 1)) return false;
  savePageForUndo(pageTable().order.back());  // it may get a neighbour beside it
  giveObjectsTheirPage();                     // as long as the step notes it
  const PageWork work(UndoSteps::Kept);
  SwapOutPage(behindLast(), blankPageLike(patternFor(behindLast(), shownPage().number)));
  return true;
}

void removePagesBehind(PageNumber last, PageNumber shown) {
  if (pageTable().pageCount() <= last.value) return;
  PageWork work(UndoSteps::Kept);
  work.showInstead(PageIndexFromNumber(pageTable(), shown));
  GoToObject(shown, VisitMode::Command);
  while (pageTable().pageCount() > last.value) removePage(pageTable().order.back());
}

bool CopyPageRange(PageNumber first, PageNumber last, PageNumber target) {
  const int count = last.value - first.value + 1;
  if (!openPublication() || count <= 0 || !HasRoomForObjects(pageTable(), count)) return false;
  const ProgressScope progress(StringId::AddingPages, count + 1);
  const PageWork work;
  RemapId(IdOperation::Open);
  CopyPageRangeFrames(first, last, target, PageCopyStep::Copy);
  for (PageNumber page = first; page <= last; ++page) {
    if (GoToObject(page, VisitMode::Command)) SwapOutPage(behindLast(), copyWithFrames(*shownList()));
    SetProgress(-1);
  }
  moveFromEnd(count, target);
  CopyPageRangeFrames(first, last, target, PageCopyStep::Finish);
  RemapId(IdOperation::Close);
  RunPendingReflow(ViewUpdate::Later);
  return true;
}

bool CopyPages(int count, PageNumber page, PageNumber at) {
  if (!openPublication() || count <= 0 || !HasRoomForObjects(pageTable(), count)) return false;
  const ProgressScope progress(StringId::AddingPages, count);
  const PageWork work;
  if (page == shownPage().number) fileHooks().embeddedObjects(EmbeddedObjects::CloseOnPage, shownList());
  bool copied = CopyPageRange(page, page, at);
  for (int i = 1; copied && i < count; ++i) copied = CopyPageRange(at, at, at + i);
  return copied;
}

bool DeletePages(PageNumber first, PageNumber last) {
  if (!openPublication() || !IsPageInRange(pageTable(), first) || !IsPageInRange(pageTable(), last) || last < first)
    return false;
  const int count = last.value - first.value + 1;
  if (count >= pageTable().pageCount()) return false;
  const PageNumber user = shownPage().userPage;
  const bool userGoes = user >= first && user <= last;
  const ProgressScope progress(StringId::DeletingPages, count + 1);
  PageWork work;
  const PageNumber stays = first == PageNumber(1) ? last + 1 : first - 1;
  const std::vector<PageSlot> slots(pageTable().order.begin() + (first.value - 1),
                                    pageTable().order.begin() + last.value);
  if (userGoes) work.showInstead(PageIndexFromNumber(pageTable(), stays));
  DropPageRangeFrames(first, last);
  GoToObject(userGoes ? stays : user, VisitMode::Command);
  for (PageSlot slot : slots) {
    removePage(slot);
    SetProgress(-1);
  }
  return userGoes;
}

void DeleteMarkedPages() {
  if (!openPublication()) return;
  const PageWork work;
  for (PageNumber page = behindLast() - 1; page >= PageNumber(1); page = page - 1) {
    if (PageTableFlag(page, PageFlags::ToBeDeleted) && pageTable().pageCount() > 1) DeletePages(page, page);
  }
  for (Page& page : pageTable().slots) page.flags &= std::uint16_t(~PageFlags::ToBeDeleted);
}

}  // namespace fv
