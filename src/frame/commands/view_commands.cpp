#include <utility>
#include <vector>

#include "docfile/preferences.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_zoom.h"
#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "frame/program/new_publication.h"
#include "frame/window/main_window.h"
#include "model/view_words.h"
#include "shared/bar_host.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "textedit/objects/object_editing.h"

namespace fv {

// ---- Pages as they print

struct ViewBefore {
  int zoomCommand = WholeSpread;
  int zoom = 100;
  Point origin;
  UserSelection selection;
};

static void beginPrintPreview() {
  const UserSelection selection = userSelection();
  endInteraction();
  session().part<ViewBefore>() = {viewArea().currentZoomCommand, viewMapping().zoom, viewMapping().origin, selection};
  viewWords().viewModes |= ViewModeBits::PrintPreview;
  barHost().cleanUp();
  ZoomToFit();
  RefreshStatusItem(501);
}

void EndPrintPreview() {
  if (!(viewWords().viewModes & ViewModeBits::PrintPreview)) return;
  const ViewBefore before = session().part<ViewBefore>();
  viewWords().viewModes &= ~ViewModeBits::PrintPreview;
  barHost().cleanUp();
  viewArea().currentZoomCommand = before.zoomCommand;
  SetZoom(before.zoom, before.origin);
  RefreshStatusItem(501);
  RefreshPageView(ViewRefresh::Now);
  goOnWith(before.selection);
}

static void flipPrintPreview() {
  if (viewWords().viewModes & ViewModeBits::PrintPreview) {
    EndPrintPreview();
  } else {
    beginPrintPreview();
  }
}

// ---- A window with less around the page

namespace {

// Bits of the choice that the user made in its dialog.
enum CleanUpItem : int {
  TitleBarItem = 1,
  MenusItem = 2,
  FramesItem = 4,
  GuidesItem = 8,
  PageHintsItem = 16,
  ScrollBarsItem = 32,
  RulersItem = 256,
};

struct CleanUpOption {
  CleanUpItem item;
  std::uint32_t preference;
  CommandId command;
};
constexpr CleanUpOption CleanUpOptions[] = {
    {FramesItem, Preferences::Frames, CommandId::ShowFrames},
    {GuidesItem, Preferences::PageGuides, CommandId::ShowGuides},
    {ScrollBarsItem, Preferences::ScrollBars, CommandId::ShowScrollbars},
    {RulersItem, Preferences::Rulers, CommandId::ShowRulers},
    {PageHintsItem, Preferences::PageHints, CommandId::ShowPageHints},
};

struct CleanUpView {
  std::vector<CommandId> hidden;  // by these commands, which bring them back
};

}  // namespace

static void applyCleanUpView() {
  const int mask = programOptions().clearScreen;
  std::vector<CommandId>& hidden = session().part<CleanUpView>().hidden;
  viewWords().preferences |= Preferences::CleanUpView;
  barHost().cleanUp();
  for (const CleanUpOption& option : CleanUpOptions) {
    if (!(mask & option.item) || !(viewWords().preferences & option.preference)) continue;
    runCommand(numberOf(option.command));
    hidden.push_back(option.command);
  }
  if (mask & MenusItem) mainWindowParts().window.showMenuBar(false);
  if (mask & TitleBarItem) mainWindowParts().window.showTitleBar(false);
}

void EndCleanUpView() {
  if (!(viewWords().preferences & Preferences::CleanUpView)) return;
  viewWords().preferences &= ~Preferences::CleanUpView;
  mainWindowParts().window.showMenuBar(true);
  mainWindowParts().window.showTitleBar(true);
  for (const CommandId command : std::exchange(session().part<CleanUpView>().hidden, {})) {
    runCommand(numberOf(command));
  }
  barHost().cleanUp();
}

static void flipCleanUpView() {
  if (viewWords().preferences & Preferences::CleanUpView) {
    EndCleanUpView();
  } else {
    applyCleanUpView();
  }
}

void addViewCommands() {
  using enum CommandId;
  addCommands({
      {PrintPreview,
       flipPrintPreview,
       {.checked = [] { return viewWords().viewModes & ViewModeBits::PrintPreview; },
        .keepsPreview = true,
        .leavesMasterPage = true}},
      {CleanUp,
       flipCleanUpView,
       {.checked = [] { return viewWords().preferences & Preferences::CleanUpView; }, .withoutPublication = true}},
      {CleanUpSettings, opensDialog(DialogId::CleanUp), {.withoutPublication = true}},
      {AlignObjects, opensDialog(DialogId::AlignItems), {.needs = &SelectionFacts::movable, .changesObject = true}},
      {FontsAndPictures, opensDialog(DialogId::FontsAndPicturesManager)},
  });
}

}  // namespace fv
