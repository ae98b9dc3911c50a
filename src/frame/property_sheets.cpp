#include "frame/property_sheets.h"

#include <algorithm>
#include <utility>

#include "frame/dialog_registry.h"
#include "frame/wizard_runner.h"
#include "platform/desktop/property_sheet.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_texts.h"
#include "shared/message_boxes.h"
#include "shared/program_state.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr int Preferences[] = {10020, 4003, 10059, 1106, 10066};
constexpr int Spacing[] = {1512, 1514, 1513};
constexpr int Bullets[] = {5006, 5004, 5007};
constexpr int DroppedCaps[] = {5008, 5005, 5009};
constexpr int UpdateDefaults[] = {10015, 10018, 10031};
constexpr int Properties[] = {1041, 1040};
constexpr int SiteProperties[] = {10201, 10200, 10202};
constexpr int LayoutChecker[] = {6001, 6002, 6003, 6004, 6005, 6006, 6007};
constexpr int HeadersAndFooters[] = {6021, 6022, 6023, 6024, 6025, 6026, 6027, 6028, 6029, 6030};
constexpr int WebPicture[] = {10207};
constexpr int Frame[] = {6031, 6032, 6033, 6034, 6035, 6036};
constexpr int ProofReader[] = {6041, 6042, 6043, 6044, 6045, 6046};
constexpr int Spelling[] = {6051, 6052, 6053, 6054};
constexpr int Tempora[] = {10213, 6079, 6076, 6070, 6069, 6078, 6071};
constexpr int Startup[] = {6061, 6063, 6062, 6064, 6065, 6077, 6068, 6079, 6076,
                           6070, 6069, 6078, 6071, 6072, 6073, 6074, 6075};
constexpr int Paper[] = {6081, 6082, 6084, 6083};
constexpr int ImportPicture[] = {6091, 6092, 6095, 6093, 6094};
constexpr int ImportText[] = {6101, 6102, 6103};
constexpr int Marquee[] = {6111, 6112, 6113, 6114, 6115, 6116, 6117, 6118, 6119};
constexpr int AnimatedGif[] = {6131, 6132, 6133, 6134};
constexpr int Index[] = {6141, 6142, 6143, 6144, 6145};
constexpr int Contents[] = {6151, 6152, 6153, 6154, 6155, 6156};
constexpr int Calendar[] = {6121, 6122, 6123, 6124, 6125, 6126};
constexpr int PhotoOptimizer[] = {6161, 6162, 6163, 6164, 6165, 6166};

constexpr SheetDefinition Sheets[] = {
    {2854, false, Preferences},    {2855, false, Spacing},        {2850, false, Bullets},
    {2851, false, DroppedCaps},    {2852, false, UpdateDefaults}, {2868, false, Properties},
    {2875, false, SiteProperties}, {2859, true, LayoutChecker},   {2861, true, HeadersAndFooters},
    {2876, true, WebPicture},      {2862, true, Frame},           {2863, true, ProofReader},
    {2864, true, Spelling},        {2878, true, Tempora},         {2860, true, Startup},
    {2865, true, Paper},           {2866, true, ImportPicture},   {2867, true, ImportText},
    {2870, true, Marquee},         {2872, true, AnimatedGif},     {2874, true, Index},
    {2871, true, Contents},        {2873, true, Calendar},        {2877, true, PhotoOptimizer},
};

}  // namespace

const SheetDefinition* FindSheetDefinition(int sheet) {
  const auto found = std::ranges::find(Sheets, sheet, &SheetDefinition::id);
  return found == std::end(Sheets) ? nullptr : &*found;
}

int& wizardResult() { return wizardRun().result; }

static std::string captionOf(const SheetDefinition& definition) {
  return definition.wizard ? describeDialog(definition.pages.front()).caption
                           : std::string(LoadStringRes(definition.id));
}

int runSheetByNumber(int sheet, int startPage) {
  const SheetDefinition* definition = FindSheetDefinition(sheet);
  if (!definition) return WizardCancelled;
  if (!std::ranges::any_of(definition->pages, isDialogRegistered)) {
    sayNotAvailable(captionOf(*definition));
    return WizardCancelled;
  }

  // A page may open another sheet.
  WizardRun before = std::exchange(wizardRun(), WizardRun{.isWizard = definition->wizard});
  const bool modalBefore = std::exchange(programState().modalFrameMode, true);
  const PointerForUser pointer;
  const int answer = runSheet({},
                              {.caption = captionOf(*definition),
                               .wizard = definition->wizard,
                               .pages = {definition->pages.begin(), definition->pages.end()},
                               .start = startPage,
                               .describe = describeDialog,
                               .creating = prepareDescriptor},
                              registeredDialogs());
  programState().modalFrameMode = modalBefore;
  const int result = std::exchange(wizardRun(), std::move(before)).result;
  return answer == DialogOk || result > LastRunnerResult ? result : int(WizardCancelled);
}

}  // namespace fv
