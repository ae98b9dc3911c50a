#include "docfile/file_hooks.h"
#include "docfile/undo_steps.h"
#include "frame/command_families.h"
#include "frame/command_table.h"

namespace fv {

static void undo() {
  fileHooks().endEdit();
  UndoControl(UndoOperation::Undo);
}

void addEditCommands() {
  using enum CommandId;
  static constexpr int DefaultsSheet = 2852;
  addCommands({
      {Undo, undo},
      {UpdateStyle, opensDialog(DialogId::AutoApply)},
      {UpdateDefaults, opensSheet(DefaultsSheet)},
  });
}

}  // namespace fv
