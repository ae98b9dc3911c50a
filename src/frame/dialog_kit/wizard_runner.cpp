#include "frame/dialog_kit/wizard_runner.h"

#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/dialogs/property_sheet.h"

namespace fv {

WizardRun& wizardRun() { return session().part<WizardRun>(); }

static void setResult(int result) {
  if (wizardRun().result <= LastRunnerResult) wizardRun().result = result;
}

static void showButtons(const Dialog& page) {
  const DialogDescriptor* descriptor = descriptorOf(page);
  const unsigned flags = descriptor ? descriptor->pageFlags : 0;
  const WizardRun& run = wizardRun();
  const bool begins = (flags & WizardPageFlags::First) || (run.entryPage && run.history.empty());
  unsigned buttons = SheetCancel;
  if (!begins) buttons |= SheetBack;
  if (!(flags & WizardPageFlags::Last)) buttons |= SheetNext;
  if (flags & (WizardPageFlags::Last | WizardPageFlags::MayFinish)) buttons |= SheetFinish;
  page.sheet().setButtons(buttons);
}

static int goBack(const Dialog& page) {
  std::vector<int>& history = wizardRun().history;
  if (history.empty()) return StayOnPage;
  const int target = history.back();
  history.pop_back();
  setResult(WizardWentBack);
  return target == page.id() ? StayOnPage : target;
}

int finishPageStep(const Dialog& page, int notification, int answer) {
  WizardRun& run = wizardRun();
  if (!run.isWizard) return answer;
  switch (notification) {
    case PageShown:
      showButtons(page);
      break;
    case PageNext:
      if (answer == StayOnPage) break;
      run.history.push_back(page.id());
      setResult(WizardWentOn);
      if (answer == page.id()) showButtons(page);
      break;
    case PageBack:
      if (answer != StayOnPage) answer = goBack(page);
      if (answer == StayOnPage) showButtons(page);
      break;
    case PageFinish:
      if (answer == 0) setResult(WizardFinished);
      break;
    case PageReset:
      setResult(WizardCancelled);
      break;
    default:
      break;
  }
  return answer;
}

void goOn(const Dialog& page) {
  page.sheet().press(descriptorOf(page)->pageFlags & WizardPageFlags::Last ? SheetFinish : SheetNext);
}

void showWizardHint(const Dialog& page, int id, int notification) {
  static constexpr int HintOffset = 1000;
  if (!wizardRun().isWizard || (notification != Clicked && notification != Focused)) return;
  const Control hint = page.item(id + HintOffset);
  if (hint.kind() != ControlKind::Text) return;
  page.item(HintTextItem).setText(hint.text());
  if (notification == Focused) page.item(id).setName({}, hint.text());
}

}  // namespace fv
