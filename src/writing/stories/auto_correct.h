// Words that are put right while they are typed in the story editor, and the dialog in which the user lists them.
#pragma once

#include "storyeditor/story_editor.h"

namespace fv {

AutoCorrections& autoCorrections();  // as the settings have them when first asked for
void saveAutoCorrections();

void registerAutoCorrect();

}  // namespace fv
