/*
 * Runs two wizards through one set of handlers. The first page settles which list is being made
 * and loads its stored choices into a shared state; later pages read that state into their
 * controls and write it back, mostly when the user goes on. A page handler returns 0 to keep the
 * usual order of pages, the number of another page to jump there, or StayOnPage. The last page
 * builds the list from the state and stores the choices only when that has worked.
 */
#include "writing/lists/contents_wizards.h"

#include <algorithm>
#include <iterator>

#include "docfile/preferences.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "model/doors.h"
#include "model/frames/frame_chains.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/lists/contents.h"
#include "writing/lists/index.h"

namespace fv {

namespace {

using enum DialogId;

// Numbers are unique only within one dialog page, so HasTitle and Styles may both be 100. The
// radio buttons of a group must stay consecutive: the code passes them as ranges and subtracts the
// first one to get a position or a level.
enum Item : int {
  SelectedFrames = 101,
  CurrentList = 102,
  AtStart = 103,
  AtEnd = 104,

  HasTitle = 100,
  Title = 200,
  Numbers = 300,  // whether there are any; in the index, whether they stand on the right
  LetterHeadings = 310,

  NoLeader = 120,
  Dots = 121,
  Underscores = 122,
  OtherLeader = 123,
  OtherLetter = 125,

  Styles = 100,
  NoLevel = 301,
  FirstLevel = 302,
  SecondLevel = 303,

  Summary = 401,
  SummaryPattern = 410,
  SummaryWithoutTitle = 411,
};

// Filled anew by begin each time a wizard starts. The levels are loaded for contents only; the
// index leaves them alone.
struct ListWizard {
  GeneratedList list{};
  ListChoices choices;
  HeadingLevels levels;
};
ListWizard& wizard() { return wizardState<ListWizard>(); }
bool makesContents() { return wizard().list == GeneratedList::Contents; }

bool begin(const Dialog& page) {
  ListWizard& state = wizard();
  // The page's number is the only sign of which wizard is running, so begin belongs to the two
  // first pages and has to come before the handlers that ask makesContents.
  state.list = page.id() == numberOf(TableOfContentsWizard1) ? GeneratedList::Contents : GeneratedList::Index;
  state.choices = listChoices(state.list);
  if (makesContents()) state.levels = headingLevels();
  return true;
}

}  // namespace

// ---- Where

static bool openPlace(const Dialog& page) {
  const bool exists = isFrame(FindGeneratedPage(wizard().list)), frames = isEmptySequenceSelected();
  page.item(SelectedFrames).enable(frames);
  page.item(CurrentList).enable(exists);
  // The stored place matters only as start or end. Anything else, such as CurrentList from the
  // last time, counts as the end.
  const int blankPage = wizard().choices.place == ListTarget::Start ? AtStart : AtEnd;
  // An existing list comes first, then selected empty frames, then a blank page. Without a list or
  // such frames and with Start stored, AtStart is checked.
  page.checkRadio(SelectedFrames, AtEnd, exists ? int(CurrentList) : frames ? int(SelectedFrames) : blankPage);
  return true;
}

static int takePlace(const Dialog& page, int notification) {
  // In the order of the button numbers: AtEnd is 104, and 104 - 101 gives 3, which is End.
  // openPlace has checked one of the four, on which the subtraction relies.
  static constexpr ListTarget Places[] = {ListTarget::SelectedFrames, ListTarget::CurrentList, ListTarget::Start,
                                          ListTarget::End};
  if (notification == PageNext)
    wizard().choices.place = Places[page.checkedRadio(SelectedFrames, AtEnd) - SelectedFrames];
  return 0;
}

// ---- What it shows

static std::string usualTitle() {
  // The name of the chain in which the list stands now goes before the stock word.
  const FramePageId current = FindGeneratedPage(wizard().list);
  const ChainRecord* story = isFrame(current) ? chainRecord(PageMasterId(current)) : nullptr;
  return story ? story->name : std::string(LoadStringRes(makesContents() ? StringId::Contents : StringId::Index));
}

static bool openTitle(const Dialog& page) {
  const ListChoices& choices = wizard().choices;
  page.item(HasTitle).check(choices.hasTitle);
  // Filled even while the title is switched off, so that ticking the box offers one at once.
  page.item(Title).setText(choices.title.empty() ? usualTitle() : choices.title);
  page.item(Title).enable(choices.hasTitle);
  page.item(Numbers).check(makesContents() ? choices.pageNumbers : choices.rightAligned);
  page.item(LetterHeadings).check(choices.letterHeadings);
  return true;
}

static void handleTitle(const Dialog& page, int id, int notification) {
  if (id == HasTitle && notification == Clicked) page.item(Title).enable(page.item(HasTitle).checked() == 1);
}

// Numbers that do not stand on the right have no leader.
static int takeTitle(const Dialog& page, int notification) {
  // Nothing is taken before the user goes on, so the choices keep their old values while he is
  // still changing the controls.
  if (notification != PageNext) return 0;
  ListChoices& choices = wizard().choices;
  choices.hasTitle = page.item(HasTitle).checked() == 1;
  choices.title = page.item(Title).text();
  // Needed even when no title is shown, because PlaceGeneratedList passes it to importText as the
  // name of the text.
  if (choices.title.empty()) choices.title = usualTitle();
  choices.letterHeadings = page.item(LetterHeadings).checked() == 1;
  const bool numbers = page.item(Numbers).checked() == 1;
  (makesContents() ? choices.pageNumbers : choices.rightAligned) = numbers;
  // Without such numbers the fourth page, which asks for the leader, is skipped. Contents go on
  // with the levels, the index with its summary.
  return numbers ? 0 : numberOf(makesContents() ? TableOfContentsWizard5 : IndexWizard5);
}

// ---- What leads to the numbers

static bool openLeader(const Dialog& page) {
  // A space and a zero both mean no leader. Any letter without a button of its own, such as '-',
  // checks OtherLeader and appears in the field.
  const char leader = wizard().choices.leader;
  const int button = leader == ' ' || leader == 0 ? NoLeader
                     : leader == '.'              ? Dots
                     : leader == '_'              ? Underscores
                                                  : OtherLeader;
  page.checkRadio(NoLeader, OtherLeader, button);
  page.item(OtherLetter).enable(button == OtherLeader);
  if (button == OtherLeader) page.item(OtherLetter).setText(utf8OfLatin({&leader, 1}));
  return true;
}

static void handleLeader(const Dialog& page, int id, int notification) {
  // Only clicks on the four buttons pass; OtherLetter is 125 and so lies outside the range.
  if (notification != Clicked || id < NoLeader || id > OtherLeader) return;
  page.item(OtherLetter).enable(id == OtherLeader);
  if (id == OtherLeader) page.item(OtherLetter).focus();
}

static int takeLeader(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  const int button = page.checkedRadio(NoLeader, OtherLeader);
  // Turned into Latin letters first, so that front() is a whole letter and not the first byte of a
  // longer one. Of "*-" only '*' is used; an empty field gives a space, thus no leader.
  const std::string other = latinOfUtf8(page.item(OtherLetter).text());
  wizard().choices.leader = button == Dots                            ? '.'
                            : button == Underscores                   ? '_'
                            : button == OtherLeader && !other.empty() ? other.front()
                                                                      : ' ';
  return 0;
}

// ---- Which styles make headings

static std::string styleEntry(const Dialog& page, const std::string& name, int level) {
  // The words for a level are those of its button, so they needn't be kept twice. Level 2 gives
  // 301 + 2 = 303, the last button; level 3 gives 304, which has none, and shows as "3". Level 0
  // leaves the column blank.
  const int button = NoLevel + level;
  return name + '\t' +
         (level == 0              ? std::string()
          : button <= SecondLevel ? page.item(button).text()
                                  : std::to_string(level));
}

static void showLevel(const Dialog& page) {
  const int chosen = page.item(Styles).selected();
  if (chosen < 0) return;
  // The position in the list box is also the position in levels. Both must keep the same order, or
  // a click would change another style.
  const auto style = std::next(wizard().levels.begin(), chosen);
  page.checkRadio(NoLevel, SecondLevel, NoLevel + style->second);
}

static bool openLevels(const Dialog& page) {
  const Control list = page.item(Styles);
  int chosen = 0;
  for (const auto& [name, level] : wizard().levels) {
    const int entry = list.add(styleEntry(page, name, level));
    if (level == 1 && chosen == 0) chosen = entry;
  }
  // A style of level 1 if there is one, else the first entry. showLevel then makes the buttons
  // agree with it.
  list.select(chosen);
  showLevel(page);
  return true;
}

static void handleLevels(const Dialog& page, int id, int notification) {
  if (id == Styles && notification == Chosen) showLevel(page);
  // A click goes straight into the state, since this page has no handler that collects anything
  // when the user goes on.
  if (id < NoLevel || id > SecondLevel || notification != Clicked) return;
  const Control list = page.item(Styles);
  const int chosen = list.selected();
  if (chosen < 0) return;
  const auto style = std::next(wizard().levels.begin(), chosen);
  style->second = id - NoLevel;
  // The text of an entry changes by taking it out and putting it back at the same position, which
  // keeps the box in step with levels. Its selection goes with the old entry and has to be set
  // again.
  list.remove(chosen);
  list.insert(chosen, styleEntry(page, style->first, style->second));
  list.select(chosen);
}

// ---- The end

static std::string stylesUsed() {
  using enum StringId;
  // Names the styles that give the new list its look, for the summary. A contents style is named
  // only if some heading style has its level; the index always names those of main and sub
  // entries.
  const ListChoices& choices = wizard().choices;
  std::string names;
  const auto add = [&names](StringId name, bool isUsed) {
    if (isUsed) names += (names.empty() ? "" : ", ") + std::string(LoadStringRes(name));
  };
  if (makesContents()) {
    const auto hasLevel = [](int level) {
      return std::ranges::any_of(wizard().levels, [level](const auto& style) { return style.second == level; });
    };
    add(ContentsTitle, choices.hasTitle);
    add(Contents1st, hasLevel(1));
    add(Contents2nd, hasLevel(2));
  } else {
    add(IndexTitle, choices.hasTitle);
    add(IndexSeparator, choices.letterHeadings);
    add(IndexMain, true);
    add(IndexSub, true);
  }
  return names;
}

static void showSummary(const Dialog& page) {
  const ListChoices& choices = wizard().choices;
  // Both patterns are texts of controls on the page. One takes the title and the styles, the other
  // the styles alone.
  page.item(Summary).setText(choices.hasTitle
                                 ? fillPattern(page.item(SummaryPattern).text(), {choices.title, stylesUsed()})
                                 : fillPattern(page.item(SummaryWithoutTitle).text(), {stylesUsed()}));
}

// The wizard stays when there is nothing to list, so that no choice is lost.
static int finish(const Dialog& page, int notification) {
  // Made each time the page is shown, because the user may have gone back and changed something.
  if (notification == PageShown) showSummary(page);
  if (notification != PageFinish) return 0;
  const ListWizard& state = wizard();
  const ListResult result =
      makesContents() ? BuildTableOfContents(state.choices, state.levels) : BuildIndex(state.choices);
  if (result != ListResult::Built) {
    const StringId reason = result == ListResult::NoRoom ? StringId::NoRoomForPages
                            : makesContents()            ? StringId::NoHeadingsToList
                                                         : StringId::NoIndexEntriesToList;
    ShowMessageId(reason, BoxOk | BoxInformation, {}, page.window());
    return StayOnPage;
  }
  // Only a list that was built gets this far, so a failed attempt leaves the stored choices as
  // they were.
  keepListChoices(state.list, state.choices);
  keepPreferences(shownPage());
  return 0;
}

void registerContentsWizards() {
  registerDialogs({TableOfContentsWizard1, IndexWizard1}, {.opening = begin});
  registerDialogs({TableOfContentsWizard2, IndexWizard2}, {.opening = openPlace, .page = takePlace});
  registerDialogs({TableOfContentsWizard3, IndexWizard3},
                  {.opening = openTitle, .command = handleTitle, .page = takeTitle});
  registerDialogs({TableOfContentsWizard4, IndexWizard4},
                  {.opening = openLeader, .command = handleLeader, .page = takeLeader});
  registerDialogs({TableOfContentsWizard5}, {.opening = openLevels, .command = handleLevels});
  // The index has no page for levels, so its fifth page does what the sixth does for contents.
  registerDialogs({TableOfContentsWizard6, IndexWizard5}, {.page = finish});
}

}  // namespace fv
