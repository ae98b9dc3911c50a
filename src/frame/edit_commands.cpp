#include "docfile/undo_steps.h"
#include "frame/command_families.h"
#include "frame/command_table.h"
#include "platform/desktop/clipboard.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/strings.h"
#include "text/story_codes.h"
#include "textedit/caret_editing.h"
#include "textedit/marquee.h"
#include "textedit/object_editing.h"
#include "textedit/story_selection.h"

namespace fv {

static void selectAll() {
  if (editedText()) {
    selectWholeStory();
  } else {
    SelectAllObjects();
  }
}

void addEditCommands() {
  using enum CommandId;
  static constexpr int DefaultsSheet = 2852;
  addCommands({
      {Undo, [] { UndoLastStep(); }},
      {SelectAll, selectAll},
      {UpdateStyle, opensDialog(DialogId::AutoApply)},
      {UpdateDefaults, opensSheet(DefaultsSheet)},
  });
}

}  // namespace fv
