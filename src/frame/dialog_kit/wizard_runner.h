// What all wizards share: the way back, the buttons, the hints, and what a wizard keeps while it runs.
#pragma once

#include <vector>

#include "frame/dialog_kit/property_sheets.h"
#include "platform/desktop/dialogs/dialog.h"
#include "shared/session.h"

namespace fv {

inline constexpr int LastRunnerResult = 10;  // numbers above it belong to the wizards

struct WizardRun {
  int result = WizardFinished;
  bool isWizard = false;
  bool entryPage = false;    // it began in the middle: there is no way back from there
  std::vector<int> history;  // pages that were left with Next
  PartStore state;           // of the wizard or sheet itself
};
WizardRun& wizardRun();

// What its pages share: begins as its type does, and is gone when the wizard or the property sheet is.
template <class State>
State& wizardState() {
  return wizardRun().state.part<State>();
}

// After a page's own step, for every page: its answer, or where Back leads. Pages need not call it.
int finishPageStep(const Dialog& page, int notification, int answer);

// As Next does, or Finish on the last page: for a double click.
void goOn(const Dialog& page);
// A page's answer to Next, Back or Finish. With its own number it has another question; Back then leads to the one
// before.
inline constexpr int StayOnPage = -1;

// Words with the number of a control plus 1000 are its hint.
void showWizardHint(const Dialog& page, int id, int notification);

}  // namespace fv
