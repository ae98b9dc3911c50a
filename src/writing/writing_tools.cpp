#include "writing/writing_tools.h"

#include "writing/addresses/address_commands.h"
#include "writing/layout_check/layout_checker.h"
#include "writing/lists/contents_wizards.h"
#include "writing/lists/index_marks.h"
#include "writing/lists/list_numbers.h"
#include "writing/proofing/check_commands.h"
#include "writing/proofing/find_and_replace.h"
#include "writing/proofing/thesaurus_dialog.h"
#include "writing/stories/auto_correct.h"
#include "writing/stories/story_editing.h"
#include "writing/stories/text_manager.h"

namespace fv {

void registerWritingTools() {
  connectStoryEditor();
  registerAddresses();
  registerAutoCorrect();
  registerChecks();
  registerContentsWizards();
  registerFindAndReplace();
  registerIndexMarks();
  registerLayoutChecker();
  registerListNumbers();
  registerTextManager();
  registerThesaurus();
}

}  // namespace fv
