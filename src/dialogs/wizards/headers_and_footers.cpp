#include "dialogs/wizards/headers_and_footers.h"

#include <array>

#include "docfile/doors.h"
#include "docfile/records/field_codes.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "model/publication.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"
#include "text/stories/text_state.h"
#include "textedit/edit_step.h"
#include "textedit/layout/page_headers.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

enum Item : int {
  Heading = 60,  // a question has it too
  StyleHint = 61,
  HeadingOfAllPages = 62,
  InsertNumber = 81,
  Text = 121,
  OnTheLeft = 201,
  Centered = 202,
  OnTheRight = 203,
  Create = 211,  // or edit what is there
  Leave = 212,
  Delete = 213,
  EditText = 311,
  LeaveText = 312,
  TwoSidesHint = 65503,
  ExistsOnRightPages = 65504,
  QuestionForRightPages = 65514,
  Exists = 65524,
};
enum Page : int { FirstQuestion = 6022, LeftPages = 6026, LastText = 6029, LastPage = 6030 };

// Each has a page with its question, and behind it one for its text.
struct Slot {
  HeaderKind kind;
  MasterView side;
};
constexpr std::array<Slot, 4> Slots{{{HeaderKind::Header, MasterView::Right},
                                     {HeaderKind::Footer, MasterView::Right},
                                     {HeaderKind::Header, MasterView::Left},
                                     {HeaderKind::Footer, MasterView::Left}}};

struct Choice {
  int answer = Leave;
  HeaderText text;
};
struct HeadersWizard {
  std::array<Choice, Slots.size()> choices;
};

std::size_t slotOf(const Dialog& page) { return std::size_t(page.id() - FirstQuestion) / 2; }
Choice& choiceOf(const Dialog& page) { return wizardState<HeadersWizard>().choices[slotOf(page)]; }
const PageObject* existing(const Dialog& page) {
  return findHeader(Slots[slotOf(page)].kind, Slots[slotOf(page)].side);
}

constexpr std::pair<int, TextAlignment> Alignments[] = {
    {OnTheLeft, TextAlignment::Left}, {Centered, TextAlignment::Centered}, {OnTheRight, TextAlignment::Right}};

}  // namespace

// ---- Questions

static bool openQuestion(const Dialog& page) {
  const bool exists = existing(page), twoSides = openPublication()->differentMasters() && page.id() < LeftPages;
  const int question = exists ? (twoSides ? ExistsOnRightPages : Exists) : twoSides ? QuestionForRightPages : 0;
  if (question) page.item(Heading).setText(page.item(question).text());
  if (twoSides) page.item(HintTextItem).setText(page.item(TwoSidesHint).text());
  for (const int hint : {HintPanelItem, HintHeadingItem}) page.item(hint).show(twoSides);
  if (exists) {
    page.item(Create).setText(page.item(EditText).text());
    page.item(Leave).setText(page.item(LeaveText).text());
  }
  page.item(Delete).show(exists);
  page.checkRadio(Create, Delete, Create);
  return true;
}

static int answerQuestion(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  const int answer = choiceOf(page).answer = page.checkedRadio(Create, Delete);
  if (answer == Create) return 0;
  const int next = page.id() + 2;
  return next == LeftPages && !openPublication()->differentMasters() ? int(LastPage) : next;
}

// ---- Texts

static bool openText(const Dialog& page) {
  const Slot& slot = Slots[slotOf(page)];
  PageObject* header = findHeader(slot.kind, slot.side);
  const bool allPages = !openPublication()->differentMasters() && page.id() < LeftPages;
  if (allPages) page.item(Heading).setText(page.item(HeadingOfAllPages).text());
  const HeaderText now = header ? readHeader(header) : HeaderText();
  page.item(Text).setText(now.text);
  int button = OnTheLeft;
  for (const auto& [each, alignment] : Alignments) button = now.alignment == int(alignment) ? each : button;
  page.checkRadio(OnTheLeft, OnTheRight, button);
  return true;
}

static int takeText(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  HeaderText& text = choiceOf(page).text;
  text.text = page.item(Text).text();
  for (const auto& [button, alignment] : Alignments) {
    if (page.checkedRadio(OnTheLeft, OnTheRight) == button) text.alignment = int(alignment);
  }
  return page.id() + 1 == LeftPages && !openPublication()->differentMasters() ? int(LastPage) : 0;
}

static void handleText(const Dialog& page, int id, int notification) {
  if (id != InsertNumber || notification != Clicked) return;
  const int number = fieldCode(FieldKind::PageNumber);
  page.item(Text).replaceSelection(FieldText(nullptr, FieldList::Document, number, FieldMode::Name));
  page.item(Text).focus();
}

// ---- The end

static bool openLastPage(const Dialog& page) {
  page.item(HintTextItem).setText(page.item(StyleHint).text());
  return true;
}

static int finish(const Dialog&, int notification) {
  if (notification != PageFinish) return 0;
  const HeadersWizard wizard = wizardState<HeadersWizard>();
  EndObjectEdit();
  const EditStep step(StringId::UndoMasterTemporaAction);
  for (std::size_t i = 0; i < Slots.size(); ++i) {
    const auto& [answer, text] = wizard.choices[i];
    const auto& [kind, side] = Slots[i];
    PageObject* now = findHeader(kind, side);
    // One that was only looked at keeps its place and what the user has set in it.
    if (answer == Leave || (answer == Create && now && readHeader(now) == text)) continue;
    writeHeader(kind, side, answer == Delete ? HeaderText() : text);
  }
  return 0;
}

void registerHeadersAndFooters() {
  using enum DialogId;
  registerDialogs({HeadersAndFootersWizard1}, {});
  registerDialogs(
      {HeadersAndFootersWizard2, HeadersAndFootersWizard4, HeadersAndFootersWizard6, HeadersAndFootersWizard8},
      {.opening = openQuestion, .page = answerQuestion});
  registerDialogs(
      {HeadersAndFootersWizard3, HeadersAndFootersWizard5, HeadersAndFootersWizard7, HeadersAndFootersWizard9},
      {.opening = openText, .command = handleText, .page = takeText});
  registerDialogs({HeadersAndFootersWizard10}, {.opening = openLastPage, .page = finish});
}

}  // namespace fv
