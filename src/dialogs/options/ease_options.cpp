#include "dialogs/options/ease_options.h"

#include "dialogs/options/option_boxes.h"
#include "docfile/preferences.h"
#include "drawing/view/view_area.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/bar_host.h"
#include "shared/dialog_ids.h"

namespace fv {

namespace {

enum Item : int { EventTips = 115, Reset = 116, ToolTips = 119, HelpfulPointers = 121 };

constexpr OptionBox PageHints{117, &ViewWords::preferences, Preferences::PageHints};
constexpr OptionBox Offers[] = {
    {106, &ViewWords::wizardOffers, WizardOffers::StartupWizard},
    {105, &ViewWords::wizardOffers, WizardOffers::ImportTextWizard},
    {102, &ViewWords::wizardOffers, WizardOffers::ImportPictureWizard},
    {101, &ViewWords::wizardOffers, WizardOffers::FrameWizard},
    {104, &ViewWords::wizardOffers, WizardOffers::DailyTip},
    {103, &ViewWords::preferences, Preferences::FunTips},
    {EventTips, &ViewWords::preferences, Preferences::EventHints},
};

struct BarBox {
  int item;
  int option;  // of all bars
};
constexpr BarBox OfBars[] = {{ToolTips, 8}, {HelpfulPointers, 32}};

}  // namespace

static bool open(const Dialog& page) {
  showOptions(page, Offers);
  showOptions(page, {&PageHints, 1});
  for (const auto& [item, option] : OfBars) page.item(item).check(barHost().option(option));
  return true;
}

// Hints that the user has seen may come again, at once and whatever happens to the page.
static void forgetShownHints(const Dialog& page) {
  programOptions().hintsShown = {};
  viewWords().wizardOffers |= WizardOffers::StartupWizard;
  page.item(EventTips).check(1);
}

static int apply(const Dialog& page, int notification) {
  if (notification != PageApply) return 0;
  keepOptions(page, Offers);
  for (const auto& [item, option] : OfBars) barHost().setOption(option, page.item(item).checked() == 1);
  if (keepOption(page, PageHints)) RefreshPageView(ViewRefresh::Later);
  return 0;
}

static void handle(const Dialog& page, int id, int notification) {
  if (id == Reset && notification == Clicked) forgetShownHints(page);
}

void registerEaseOptions() {
  registerDialogs({DialogId::EaseOfUsePage}, {.opening = open, .command = handle, .page = apply});
}

}  // namespace fv
