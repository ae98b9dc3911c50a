#include "drawing/view/view_area.h"
#include "drawing/view/view_scroll.h"
#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "frame/window/main_window.h"
#include "model/view_words.h"
#include "shared/command_ids.h"
#include "shared/number_of.h"
#include "textedit/guides/guide_drags.h"

namespace fv {

static void flip(std::uint32_t& word, std::uint32_t bits) { word ^= bits; }

static void flipPreference(std::uint32_t bits) {
  flip(viewWords().preferences, bits);
  RefreshPageView(ViewRefresh::Later);
}

static void flipRulers() {
  std::uint32_t& preferences = viewWords().preferences;
  flip(preferences, Preferences::Rulers);
  const bool shown = preferences & Preferences::Rulers;
  ShowVerticalRuler(shown);
  ShowHorizontalRuler(shown);
  RelayoutFrame(FrameLayout::Rulers);
  UpdateWindowImmediate();
}

static void flipScrollBars() {
  flip(viewWords().preferences, Preferences::ScrollBars);
  UpdateScrollBars();
  viewAreaChanged();
}

static void flipDotGrid() {
  flip(viewWords().interfaceWord, InterfaceOptions::GridDots);
  RefreshPageView(ViewRefresh::Later);
}

// ---- The rows

static bool has(std::uint32_t preference) { return viewWords().preferences & preference; }

static CommandEntry option(CommandId command, std::uint32_t bits) {
  return {command, [bits] { flipPreference(bits); }, {.checked = [bits] { return has(bits); }}};
}

void addDisplayCommands() {
  using enum CommandId;
  const auto shows = [](std::uint32_t bits) {
    return CommandRules{.checked = [bits] { return has(bits); }, .withoutPublication = true};
  };
  addCommands({
      {ShowScrollbars, flipScrollBars, shows(Preferences::ScrollBars)},
      {ShowRulers, flipRulers, shows(Preferences::Rulers)},
      option(ShowGuides, Preferences::PageGuides),
      {ShowDotGrid, flipDotGrid, {.checked = [] { return viewWords().interfaceWord & InterfaceOptions::GridDots; }}},
      option(ShowFrames, Preferences::Frames),
      option(ShowPageHints, Preferences::PageHints),
      option(Snapping, Preferences::SnapToGuides | Preferences::SnapToObjects),
      option(SnappingToggle, Preferences::SnapToGuides | Preferences::SnapToObjects),
      {LockGuides,
       [] { flipPreference(Preferences::PageGuidesLocked); },
       {.needs = &MenuFacts::guidesOrRulers, .checked = [] { return has(Preferences::PageGuidesLocked); }}},
      option(LockFrames, Preferences::FramesLocked),
      option(LockRulers, Preferences::RulersLocked),
      {MoveRulerOrigin, [] { BeginRulerGuideDrag(GuideKind::ZeroPoint); }},
      {DragHorizontalGuide, [] { BeginRulerGuideDrag(GuideKind::HorizontalRuler); }},
      {DragVerticalGuide, [] { BeginRulerGuideDrag(GuideKind::VerticalRuler); }},
  });
}

}  // namespace fv
