#include "frame/command_families.h"
#include "frame/command_table.h"
#include "frame/menu_state.h"
#include "frame/recent_files.h"
#include "model/attributes.h"
#include "model/groups.h"
#include "model/standard_objects.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/number_of.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/text_parts.h"
#include "textedit/object_editing.h"

namespace fv {

// The first item takes the name off and leaves the look.
static void applyStyle(int command) {
  PageObject* object = selectedRecord();
  const std::string name = styleOfMenu(command, toolState().attributeTargetKind);
  const PageObject* style = name.empty() ? nullptr : FindMarkedObject(name);
  if (!object || (!name.empty() && !style)) return;
  CommitObjectModification();
  ReplaceInObjects(style);
  const auto follow = [&](PageObject& each) {
    if (style && each.isText() != style->isText()) return;
    forEachPart(&each, [&name](PageObject& part) { part.name = name; });
  };
  if (object->isGroup()) {
    for (PageObject* member : CollectGroupMembers(object, true)) follow(*member);
  } else {
    follow(*object);
  }
  CloseObjectEditing(Redraw::Now);
}

// A text style belongs to a text, not to its frame.
static bool canFollowStyle(const MenuFacts& facts, ObjectKindCode target) {
  return hasTarget(facts, target) && !(target == ObjectKindCode::Text && facts.selection.frame);
}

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
       {.needs = canFollowStyle, .checked = followsStyle, .text = styleText, .changesObject = true}},
  });
}

}  // namespace fv
