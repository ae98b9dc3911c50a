#include "model/page_visits.h"

#include "model/frame_page_in_force.h"
#include "model/groups.h"
#include "model/hooks.h"
#include "model/object_queries.h"
#include "model/publication.h"
#include "model/text_objects.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/number_of.h"

namespace fv {

void showList(ObjectList* list, PageNumber number) {
  ShownPage& shown = shownPage();
  if (shown.list != list) putPageLevelInForce();
  shown.list = list;
  shown.number = number;
  SetLayoutTargetList(list);
  SelectLayoutRecord(list);
  Publication* publication = openPublication();
  if (!publication || !list || publication->frames.pages.empty()) return;
  shown.layoutFrame = PageLevel;
  publication->frames.pages[0].layout = SharedValue<LayoutBlocks>(list->layout.blocks());
  countFrameTexts(list);
}

bool GoToObject(PageNumber page, int mode) {
  Publication* publication = openPublication();
  ShownPage& shown = shownPage();
  if (!publication || !IsPageInRange(publication->pages, page)) return false;
  const PageSlot slot = PageIndexFromNumber(publication->pages, page);
  const bool byUser = mode == VisitMode::User;
  const bool elsewhere = !shown.list || shown.list != publication->pages.at(slot)->list.get();
  // A page that a command showed is not yet the user's.
  const bool turned = byUser && shown.userPage != page;
  if (elsewhere || turned) {
    putPageLevelInForce();
    const ModelHooks& hooks = modelHooks();
    const PageNumber old = shown.list ? shown.number : NoPage;
    const bool output = (mode & VisitMode::Printing) || shown.visit == PageVisit::Export;
    const LoadMode load = byUser ? LoadMode::UserChange : output ? LoadMode::Output : LoadMode::Visit;
    if (hooks.loadPage && !hooks.loadPage(old, page, load)) return false;
    ObjectList* list = publication->pages.at(slot)->list.get();
    if (!list) return false;
    showList(list, page);
  }
  const bool announced = elsewhere || turned || (byUser && shown.visit != PageVisit::User);
  if (byUser) {
    shown.userPage = page;
    const FramePage* selected = framePage(shown.selectedFrame);
    if (selected && selected->pageSlot != slot) shown.selectedFrame = NoFramePage;
  }
  if (shown.visit != PageVisit::Export || byUser) {
    shown.visit = byUser ? PageVisit::User : (mode & VisitMode::Printing) ? PageVisit::Printing : PageVisit::Command;
  }
  if (announced) modelHooks().pageShown(page, mode);
  return true;
}

ObjectList* loadedList(PageNumber page) {
  Publication* publication = openPublication();
  Page* entry = publication ? publication->pages.at(PageIndexFromNumber(publication->pages, page)) : nullptr;
  return entry ? entry->list.get() : nullptr;
}

ObjectList* GetPageObjects(PageNumber page) {
  const Publication* publication = openPublication();
  if (!publication || !IsPageInRange(publication->pages, page)) return nullptr;
  if (ObjectList* list = loadedList(page)) return list;
  modelHooks().loadPage(NoPage, page, LoadMode::Visit);
  ObjectList* list = loadedList(page);
  if (list) countFrameTexts(list);
  return list;
}

PageNumber GetObjectPage(const PageObject* object) {
  Publication* publication = openPublication();
  if (!publication || !object) return NoPage;
  const auto numberOf = [&](PageSlot slot) {
    const Page* page = publication->pages.at(slot);
    return page ? page->number : NoPage;
  };
  if (const PageObject* group = outermostGroup(object)) object = group;
  const FramePage* frame = framePage(framePageOf(object));
  if (frame) return numberOf(frame->pageSlot);
  if (const ObjectList* list = listOf(object)) return PageNumberOfList(list);
  return !object->chain() && FindPageObject(object->id) ? shownPage().number : NoPage;  // a working copy
}

namespace {
struct PaperRow {
  int tall;
  int wide;
  int width;
  int height;
};
constexpr PaperRow PaperRows[] = {{13, 23, 16838, 23810}, {14, 24, 11906, 16838}, {15, 25, 8419, 11906},
                                  {16, 26, 9977, 14172},  {17, 27, 12240, 20160}, {18, 28, 15840, 24480},
                                  {20, 30, 12240, 15840}, {21, 32, 8640, 14400},  {22, 33, 10800, 18000}};
}  // namespace

std::optional<PaperSize> GetPaperSize(int code) {
  if (code == PaperCodes::Custom || code == PaperCodes::CustomWide) {
    const Publication* publication = openPublication();
    if (!publication) return std::nullopt;
    return PaperSize{publication->pages.pageWidth, publication->pages.pageHeight, code == PaperCodes::CustomWide};
  }
  for (const PaperRow& row : PaperRows) {
    if (code == row.tall) return PaperSize{row.width, row.height, false};
    if (code == row.wide) return PaperSize{row.height, row.width, code <= 30};  // screens count as tall
  }
  return std::nullopt;
}

std::optional<PaperSize> FindListItem(int code) {
  const std::optional<PaperSize> size = GetPaperSize(code);
  if (!size) ReportInternalError(ErrorCode::FindListItem4555);
  return size;
}

}  // namespace fv
