#include "bars/bar_commands.h"

#include "bars/bar.h"
#include "bars/bar_window.h"
#include "frame/commands/command_table.h"
#include "shared/command_ids.h"
#include "shared/program_hub.h"

namespace fv {

static CommandEntry shows(CommandId command, BarSlot slot, int hint = 0) {
  const auto isShown = [slot] { return barOf(slot) && barOf(slot)->is(BarFlags::Shown); };
  const auto toggle = [slot, hint, isShown] {
    if (const BarRef bar = barOf(slot)) ToggleBar(bar->id);
    if (hint && isShown()) ShowHintDialog(hint);
  };
  return {command, toggle, {.checked = isShown, .withoutPublication = true}};
}

void addBarCommands() {
  static constexpr int PortfolioHint = 16;
  addCommands({
      shows(CommandId::ShowToolBox, BarSlot::Tools),
      shows(CommandId::ShowQuickHelp, BarSlot::QuickHelp),
      shows(CommandId::ShowPropertyBar, BarSlot::Properties),
      shows(CommandId::ShowPortfolio, BarSlot::Portfolio, PortfolioHint),
  });
}

}  // namespace fv
