#include "dialogs/formatting/style_attributes.h"

#include <utility>

#include "frame/commands/command_table.h"
#include "model/objects/object_kinds.h"
#include "model/tool_state.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/program_hub.h"
#include "shared/value_scope.h"
#include "textedit/looks/named_styles.h"
#include "textedit/looks/selection_attributes.h"

namespace fv {

namespace {

CommandId commandOf(StyleButton button) {
  switch (button) {
    case StyleButton::Spacing:
      return CommandId::Spacing;
    case StyleButton::Tabs:
      return CommandId::TabsAndIndents;
    case StyleButton::Bullets:
      return CommandId::BulletsAndNumbering;
    case StyleButton::Lines:
      return CommandId::LinesAboveAndBelow;
    case StyleButton::DroppedCaps:
      return CommandId::DroppedCaps;
    default:
      return CommandId::Character;
  }
}

void runDialogOf(StyleButton button, const PageObject& style) {
  switch (button) {
    case StyleButton::Line:
      RunModalDialog({}, style.as<LineData>() ? DialogId::Line : DialogId::ShapeLine);
      return;
    case StyleButton::Fill:
      RunModalDialog({}, DialogId::Fill);
      return;
    default:
      runCommand(numberOf(commandOf(button)));
  }
}

}  // namespace

bool EditStyleAttributes(OwnedObject& draft, StyleButton button) {
  const OwnedObject before =
      button == StyleButton::Fill && draft->as<LineData>() ? boxWithLineOf(*draft) : duplicateObject(*draft);
  OwnedObject edited = duplicateObject(*before);
  {
    const ValueScope target(attributeTargets().draft, edited.get());
    const ValueScope kind(toolState().attributeTargetKind, draft->isText()               ? ObjectKindCode::Text
                                                           : button == StyleButton::Line ? ObjectKindCode::Line
                                                                                         : ObjectKindCode::RoundedBox);
    runDialogOf(button, *edited);
  }
  if (sameContent(*edited, *before)) return false;
  draft = std::move(edited);
  return true;
}

}  // namespace fv
