#include "dialogs/options/layout_options.h"

#include <limits>

#include "dialogs/options/language_and_units.h"
#include "dialogs/options/option_boxes.h"
#include "docfile/preferences.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/view_area.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/attribute_ids.h"
#include "shared/attribute_units.h"
#include "shared/bar_host.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/guides/grid.h"

namespace fv {

namespace {

enum Item : int { HorizontalUnit = 109, VerticalUnit = 111, GridDots = 112, GridInterval = 123 };

constexpr OptionBox Snapping{103, &ViewWords::preferences, Preferences::SnapToGuides | Preferences::SnapToObjects};
constexpr OptionBox Dots{GridDots, &ViewWords::interfaceWord, InterfaceOptions::GridDots};

// A command switches each of these, with all that depends on it.
struct SwitchedBox {
  OptionBox box;
  CommandId command;
};
constexpr SwitchedBox Switched[] = {
    {{106, &ViewWords::preferences, Preferences::PageGuides}, CommandId::ShowGuides},
    {{105, &ViewWords::preferences, Preferences::Rulers}, CommandId::ShowRulers},
    {{108, &ViewWords::preferences, Preferences::Frames}, CommandId::ShowFrames},
    {{104, &ViewWords::preferences, Preferences::ScrollBars}, CommandId::ShowScrollbars},
    {{101, &ViewWords::preferences, Preferences::PageGuidesLocked}, CommandId::LockGuides},
    {{107, &ViewWords::preferences, Preferences::RulersLocked}, CommandId::LockRulers},
    {{102, &ViewWords::preferences, Preferences::FramesLocked}, CommandId::LockFrames},
};

}  // namespace

static bool open(const Dialog& page) {
  for (const SwitchedBox& each : Switched) showOptions(page, {&each.box, 1});
  showOptions(page, {&Snapping, 1});
  showOptions(page, {&Dots, 1});
  listUnits(page.item(HorizontalUnit), Axis::Horizontal);
  listUnits(page.item(VerticalUnit), Axis::Vertical);
  DlgSetItemInt(page, GridInterval, programOptions().gridDotInterval);
  enableBeside(page, GridDots, GridInterval);
  return true;
}

static void applyGrid(const Dialog& page) {
  const int interval = numberIn(page, GridInterval, 1, std::numeric_limits<int>::max());
  const bool changed = interval != std::exchange(programOptions().gridDotInterval, interval);
  if (keepOption(page, Dots) || changed) RefreshPageView(ViewRefresh::Later);
}

static int apply(const Dialog& page, int notification) {
  if (notification != PageApply) return 0;
  keepOption(page, Snapping);
  applyGrid(page);
  useUnits(
      {chosenUnit(page.item(HorizontalUnit), Axis::Horizontal), chosenUnit(page.item(VerticalUnit), Axis::Vertical)});
  for (const auto& [box, command] : Switched) {
    const bool isOn = viewWords().*box.word & box.bits;
    if (isOn != (page.item(box.item).checked() == 1)) runCommand(int(command));
  }
  barHost().updateStates(AllBarItems);
  return 0;
}

static void handle(const Dialog& page, int id, int notification) {
  if (id == GridDots && notification == Clicked) enableBeside(page, GridDots, GridInterval);
}

void registerLayoutOptions() {
  registerDialogs({DialogId::LayoutPage}, {.opening = open, .command = handle, .page = apply});
}

}  // namespace fv
