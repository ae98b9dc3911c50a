#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "frame/commands/menu_state.h"
#include "frame/program/recent_files.h"
#include "model/edit_state.h"
#include "model/tool_state.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/looks/named_styles.h"

namespace fv {

// The first item takes the name off and leaves the look.
static void applyStyle(int command) { ApplyNamedStyle(styleOfMenu(command, toolState().attributeTargetKind)); }

static bool followsStyle(int command, ObjectKindCode target) {
  const PageObject* object = GetCurrentObject().get();
  return object && object->isText() == (target == ObjectKindCode::Text) && object->name == styleOfMenu(command, target);
}

static std::string styleText(int command, ObjectKindCode target) {
  if (command == numberOf(CommandId::StyleMenuItem1)) return std::string(LoadStringRes(StringId::NoStyle));
  return escapedForMenu(styleOfMenu(command, target));
}

void addStyleCommands() {
  using enum CommandId;
  addCommands({
      {StylePalette, opensDialog(DialogId::GraphicStylePalette)},
      {StyleMenuItem1,
       StyleMenuItem9,
       applyStyle,
       {.needs = hasTarget, .checked = followsStyle, .text = styleText, .changesObject = true}},
  });
}

}  // namespace fv
