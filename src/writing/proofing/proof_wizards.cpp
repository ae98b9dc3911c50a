/*
 * Two wizards ask for the range of a check and, if wanted, for its options. Their pages collect
 * the answers in wizard states, one for each type, and the shared options are written only when
 * the last page finishes, so a cancelled wizard changes none of them. Both begin with the same
 * question, whose answer decides whether the option pages are passed over.
 */
#include "writing/proofing/proof_wizards.h"

#include <algorithm>
#include <optional>

#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/sheet_ids.h"
#include "writing/proofing/proof_options.h"
#include "writing/proofing/range_choice.h"
#include "writing/stories/story_window.h"

namespace fv {

namespace {

enum Item {
  ResetAll = 3,
  Explain = 5,
  QuickSpellButton = 52,
  Types = 101,
  WithSpelling = 105,
  WithoutSpelling = 106,
  RepeatedWords = 131,
  WithNumbers = 132,
  InitialCapitals = 133,
  AllCapitals = 134,
  SameOptions = 221,
  OtherOptions = 222,
  FormalText = 251,
  InformalText = 253,
};
constexpr int Misspelt = 1;  // a type with a page of its own

// What both wizards ask first.
struct FirstAnswers {
  CheckRange range;
  // While false, the finishing functions store the range alone.
  bool asksOptions = false;
};

bool openFirstQuestion(const Dialog& page) {
  // Parts of a story can be offered only while one is open in the editor.
  openEditor() ? offerParts(page, PassRange::WholeStory) : offerStories(page);
  page.checkRadio(SameOptions, OtherOptions, SameOptions);
  return true;
}

// The last page follows when nothing more is to be asked.
int takeFirstAnswers(const Dialog& page, int notification, DialogId lastPage) {
  if (notification != PageNext) return 0;
  FirstAnswers& answers = wizardState<FirstAnswers>();
  answers = {chosenRange(page), page.item(OtherOptions).checked() == 1};
  // 0 keeps the usual order of pages, another number names the page to go to.
  return answers.asksOptions ? 0 : numberOf(lastPage);
}

// ---- Spelling

void pressOnSpellingPage(const Dialog& page, int id, int notification) {
  if (id == QuickSpellButton && notification == Clicked) RunModalDialog(page.window(), DialogId::QuickSpell);
}

// Opening and taking both go through this table, so a box can't be shown for one option and stored
// in another.
constexpr std::pair<int, bool SpellingOptions::*> Ignored[] = {{RepeatedWords, &SpellingOptions::repeatedWords},
                                                               {WithNumbers, &SpellingOptions::withNumbers},
                                                               {InitialCapitals, &SpellingOptions::initialCapitals},
                                                               {AllCapitals, &SpellingOptions::allCapitals}};

bool openIgnored(const Dialog& page) {
  for (const auto& [id, option] : Ignored) page.item(id).check(spellingOptions().*option);
  return true;
}

int takeIgnored(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  for (const auto& [id, option] : Ignored) wizardState<SpellingOptions>().*option = page.item(id).checked() == 1;
  return 0;
}

int finishSpelling(const Dialog&, int notification) {
  if (notification != PageFinish) return 0;
  const FirstAnswers& answers = wizardState<FirstAnswers>();
  checkRange() = answers.range;
  // Without this condition, a user who keeps the same options would get the defaults of a wizard
  // state that no page has filled.
  if (answers.asksOptions) spellingOptions() = wizardState<SpellingOptions>();
  return 0;
}

// ---- Grammar and style

struct ProofAnswers {
  bool spelling = false;
  // Qualified, because the member of the same name hides the function.
  Formality formality = fv::formality();
  // Empty at first, so the list is filled when its page is first shown.
  std::optional<Formality> listed;  // whose rules the list shows
  RuleStates states;
};
ProofAnswers& proofAnswers() { return wizardState<ProofAnswers>(); }

bool openSpellingQuestion(const Dialog& page) {
  // Asks the rules in force now, as this page comes before the one that chooses the formality.
  const bool isOff = ruleStates(formality()).typesOff.contains(Misspelt);
  page.checkRadio(WithSpelling, WithoutSpelling, isOff ? WithoutSpelling : WithSpelling);
  return true;
}

int takeSpellingAnswer(const Dialog& page, int notification) {
  if (notification == PageNext) proofAnswers().spelling = page.item(WithSpelling).checked() == 1;
  return 0;
}

bool openFormality(const Dialog& page) {
  // The buttons stand in the order of the enum: Standard is 4, so 251 + 4 - 3 checks button 252.
  // takeFormality() reckons back the same way.
  page.checkRadio(FormalText, InformalText, FormalText + int(proofAnswers().formality) - int(Formality::Formal));
  return true;
}

int takeFormality(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  const int chosen = page.checkedRadio(FormalText, InformalText);
  proofAnswers().formality = Formality(int(Formality::Formal) + chosen - FormalText);
  return 0;
}

// Texts with the number of the first button tell about all of a set.
template <int First>
void showHintOfSet(const Dialog& page, int, int notification) {
  showWizardHint(page, First, notification);
}

void fillTypes(const Dialog& page) {
  const Control list = page.item(Types);
  // Read before the list is cleared, so that a reset leaves the user at the same entry.
  const int current = std::max(0, list.current());
  list.clear();
  for (const RuleType& type : ruleTypes()) {
    if (type.kind == Misspelt) continue;
    // The kind goes along as data: with one type left out, the entry's index isn't the index in
    // ruleTypes().
    const int entry = list.add(type.name, type.kind);
    list.setSelected(entry, !proofAnswers().states.typesOff.contains(type.kind));
  }
  list.select(current);
}

void explainType(const Dialog& page) {
  const Control list = page.item(Types);
  const std::span<const RuleType> types = ruleTypes();
  const auto type = std::ranges::find(types, int(list.data(std::max(0, list.current()))), &RuleType::kind);
  if (type != types.end()) page.item(HintTextItem).setText(type->explanation);
}

void resetTypes(const Dialog& page) {
  // Also brings back rules that were ignored one by one, as the usual states name whole types
  // only.
  proofAnswers().states = usualRuleStates(proofAnswers().formality);
  fillTypes(page);
}

void pressOnTypes(const Dialog& page, int id, int notification) {
  if (id == ResetAll && notification == Clicked) resetTypes(page);
  // Any notification of the list will do, so the text follows the user from entry to entry.
  if (id == Explain || id == Types) explainType(page);
}

// A type that is switched on comes with all its rules, also those that were ignored one by one.
void takeTypes(const Control& list, RuleStates& states) {
  for (int entry = 0; entry < list.count(); ++entry) {
    const int kind = int(list.data(entry));
    if (!list.isSelected(entry)) {
      states.typesOff.insert(kind);
    } else if (states.typesOff.erase(kind) > 0) {
      std::erase_if(states.rulesOff, [kind](const auto& rule) { return rule.first == kind; });
    }
  }
}

int handleTypes(const Dialog& page, int notification) {
  ProofAnswers& answers = proofAnswers();
  // Coming back with the same formality keeps the user's choices; another one loads its own states
  // and fills the list again.
  if (notification == PageShown && answers.listed != answers.formality) {
    answers.listed = answers.formality;
    // A copy, so that changes on the page don't reach the options before the end.
    answers.states = ruleStates(answers.formality);
    fillTypes(page);
    explainType(page);
  }
  if (notification == PageNext) takeTypes(page.item(Types), answers.states);
  return 0;
}

int finishProofs(const Dialog&, int notification) {
  if (notification != PageFinish) return 0;
  const FirstAnswers& first = wizardState<FirstAnswers>();
  checkRange() = first.range;
  if (!first.asksOptions) return 0;
  ProofAnswers& answers = proofAnswers();
  // The list of types leaves this one out, so takeTypes() never touches it and the answer is put
  // in here.
  if (answers.spelling) {
    answers.states.typesOff.erase(Misspelt);
  } else {
    answers.states.typesOff.insert(Misspelt);
  }
  formality() = answers.formality;
  ruleStates(answers.formality) = answers.states;
  // Comes last, since it writes the formality and states that were set just above.
  storeProofOptions();
  return 0;
}

}  // namespace

bool runSpellingWizard() { return RunPropertySheet(SheetId::SpellingChecker, 0) == WizardFinished; }
bool runProofWizard() { return RunPropertySheet(SheetId::ProofReader, 0) == WizardFinished; }

void registerProofWizards() {
  using enum DialogId;
  registerDialogs({SpellingCheckerWizard1, ProofReaderWizard1}, {});
  // The first question is shared, so each wizard passes the number of its own last page.
  registerDialogs({SpellingCheckerWizard2},
                  {.opening = openFirstQuestion, .command = pressOnSpellingPage, .page = [](Dialog page, int step) {
                     return takeFirstAnswers(page, step, SpellingCheckerWizard4);
                   }});
  registerDialogs({SpellingCheckerWizard3}, {.opening = openIgnored, .page = takeIgnored});
  registerDialogs({SpellingCheckerWizard4}, {.page = finishSpelling});
  registerDialogs({ProofReaderWizard2}, {.opening = openFirstQuestion, .page = [](Dialog page, int step) {
                                           return takeFirstAnswers(page, step, ProofReaderWizard6);
                                         }});
  registerDialogs(
      {ProofReaderWizard3},
      {.opening = openSpellingQuestion, .command = showHintOfSet<WithSpelling>, .page = takeSpellingAnswer});
  registerDialogs({ProofReaderWizard4},
                  {.opening = openFormality, .command = showHintOfSet<FormalText>, .page = takeFormality});
  registerDialogs({ProofReaderWizard5}, {.command = pressOnTypes, .page = handleTypes});
  registerDialogs({ProofReaderWizard6}, {.page = finishProofs});
}

}  // namespace fv
