#include "writing/proofing/check_commands.h"

#include "docfile/proof_language.h"
#include "frame/commands/command_table.h"
#include "model/shown_page.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "writing/proofing/proof_dialog.h"
#include "writing/proofing/proof_wizards.h"
#include "writing/proofing/quick_spell.h"
#include "writing/proofing/spelling_dialog.h"
#include "writing/proofing/story_walk.h"
#include "writing/stories/story_editing.h"

namespace fv {

static void check(bool runWizard(), DialogId dialog) {
  if (!speller(openPublication())) {
    ShowMessageId(StringId::SpellingProofReaderTools, BoxOk | BoxWarning);
    return;
  }
  if (!runWizard()) return;
  const auto run = [dialog] {
    RunModalDialog(editorWindow(), dialog);
    return AfterWork::Closes;
  };
  if (openEditor()) {
    run();
  } else if (const ObjectId first = firstStory()) {
    workInEditor(first, run);
  }
}

void registerChecks() {
  registerProofWizards();
  registerProofReader();
  registerSpellingDialog();
  registerQuickSpell();
  addCommands({{CommandId::CheckSpelling, [] { check(runSpellingWizard, DialogId::CheckSpelling); }},
               {CommandId::ProofReader, [] { check(runProofWizard, DialogId::ProofReader); }}});
}

}  // namespace fv
