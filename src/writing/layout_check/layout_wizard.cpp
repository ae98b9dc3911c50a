#include "writing/layout_check/layout_wizard.h"

#include <array>

#include "docfile/preferences.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/property_sheets.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/sheet_ids.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

using enum DialogId;

enum Item : int {
  Heading = 60,
  AllProblems = 211,
  ChosenProblems = 212,
  FirstCheck = 101,
  MastersQuestion = 200,
  WithMasters = 206,
  WithoutMasters = 207,
  Introduction = 65535,
  HowToBegin = 65534,
  WebIntroduction = 65526,
  HowToBeginOnWeb = 65525,
  WebTitle = 65516,
  MastersHint = 65515,
};

struct AskedRequest {
  LayoutRequest request;
};
LayoutRequest& request() { return session().part<AskedRequest>().request; }
void want(std::uint32_t checks, bool wanted) {
  request().checks = wanted ? request().checks | checks : request().checks & ~checks;
}

bool isWeb() { return viewWords().webPublishing(); }

// Pages that paper and Web share.
void showWebTitle(const Dialog& page) {
  if (!isWeb()) return;
  const std::string title = page.item(WebTitle).text();
  page.setCaption(title);
  page.item(Heading).setText(title);
}

// ---- What to look for

bool begin(const Dialog& page) {
  request() = {.checks = programOptions().layoutOptions, .pages = {}};
  // At first all is looked for, everywhere.
  if (request().checks == 0)
    request().checks = LayoutRequest::AllOnPaper | LayoutRequest::AllPages | LayoutRequest::AnyOnWeb;
  showWebTitle(page);
  if (isWeb()) {
    page.item(Introduction).setText(page.item(WebIntroduction).text());
    page.item(HowToBegin).setText(page.item(HowToBeginOnWeb).text());
  }
  return true;
}

int leaveBeginning(const Dialog&, int notification) {
  return notification == PageNext && isWeb() ? numberOf(WebLayoutCheckerWizard) : 0;
}

bool openProblems(const Dialog& page) {
  page.checkRadio(AllProblems, ChosenProblems,
                  request().wants(LayoutRequest::AllOnPaper) ? AllProblems : ChosenProblems);
  return true;
}

int takeProblems(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  const bool all = page.item(AllProblems).checked() == 1;
  want(LayoutRequest::AllOnPaper, all);
  return all ? numberOf(LayoutCheckerWizard5) : 0;
}

using Checks = std::array<std::uint32_t, 4>;
const Checks& checksOn(const Dialog& page) {
  using enum LayoutRequest::Check;
  static constexpr Checks OfObjects = {OffPage | OutsidePrintableArea, UnusedText, EmptyFrames, BlankPages};
  static constexpr Checks OfTexts = {ColumnsOutOfLine, WidowsAndOrphans, OverspacedText, OversetText};
  static constexpr Checks OfSites = {WebText, WebOverlaps, WebDownloads, WebOthers};
  return page.id() == numberOf(LayoutCheckerWizard3)   ? OfObjects
         : page.id() == numberOf(LayoutCheckerWizard4) ? OfTexts
                                                       : OfSites;
}

bool openChecks(const Dialog& page) {
  int box = FirstCheck;
  for (const std::uint32_t checks : checksOn(page)) page.item(box++).check(request().checks & checks);
  return true;
}

// Who looked for nothing would be told that nothing is wrong.
int takeChecks(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  int box = FirstCheck;
  for (const std::uint32_t checks : checksOn(page)) want(checks, page.item(box++).checked() == 1);
  if (page.id() == numberOf(LayoutCheckerWizard3)) return 0;  // there are more behind it
  if (request().checks & (isWeb() ? LayoutRequest::AnyOnWeb : LayoutRequest::ChosenOnPaper))
    return isWeb() ? numberOf(LayoutCheckerWizard5) : 0;
  ShowMessageId(StringId::InvalidInput, BoxOk | BoxWarning, {}, page.window());
  page.item(FirstCheck).focus();
  return StayOnPage;
}

// ---- Where

bool openPages(const Dialog& page) {
  showWebTitle(page);
  page.checkRadio(PageRangeItem::All, PageRangeItem::Listed,
                  request().wants(LayoutRequest::AllPages) ? PageRangeItem::All : PageRangeItem::Listed);
  page.checkRadio(WithMasters, WithoutMasters,
                  request().wants(LayoutRequest::MasterPages) ? WithMasters : WithoutMasters);
  page.item(HintTextItem).setText(page.item(MastersHint).text());
  if (isWeb()) {
    for (const int item :
         {int(MastersQuestion), int(WithMasters), int(WithoutMasters), HintPanelItem, HintHeadingItem, HintTextItem})
      page.item(item).show(false);
  }
  openPageRange(page);
  return request().wants(LayoutRequest::AllPages);
}

void choosePages(const Dialog& page, int id, int notification) {
  if (notification == Clicked && (id == PageRangeItem::All || id == PageRangeItem::Listed)) enablePageRange(page);
}

int takePages(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  const std::optional<PageRange> pages = readPageRange(page);
  if (!pages) return StayOnPage;
  request().pages = *pages;
  want(LayoutRequest::AllPages, page.item(PageRangeItem::All).checked() == 1);
  if (!isWeb()) want(LayoutRequest::MasterPages, page.item(WithMasters).checked() == 1);
  return 0;
}

bool openEnd(const Dialog& page) {
  showWebTitle(page);
  return true;
}

int finish(const Dialog&, int notification) {
  if (notification != PageFinish) return 0;
  programOptions().layoutOptions = request().checks;
  keepPreferences(shownPage());
  return 0;
}

}  // namespace

std::optional<LayoutRequest> askWhatToCheck() {
  if (RunPropertySheet(SheetId::LayoutChecker, 0) != WizardFinished) return std::nullopt;
  return request();
}

void registerLayoutWizard() {
  registerDialogs({LayoutCheckerWizard1}, {.opening = begin, .page = leaveBeginning});
  registerDialogs({LayoutCheckerWizard2}, {.opening = openProblems, .page = takeProblems});
  registerDialogs({LayoutCheckerWizard3, LayoutCheckerWizard4, WebLayoutCheckerWizard},
                  {.opening = openChecks, .page = takeChecks});
  registerDialogs({LayoutCheckerWizard5}, {.opening = openPages, .command = choosePages, .page = takePages});
  registerDialogs({LayoutCheckerWizard6}, {.opening = openEnd, .page = finish});
}

}  // namespace fv
