// A story that was written without a place. The user chooses one for it and does not lose it without a question.
#pragma once

#include <optional>

#include "textedit/stories/text_import.h"
#include "writing/stories/open_story.h"

namespace fv {

void choosePlaceForStory(WrittenStory written);
bool placeStory(const WrittenStory& written, const ImportPlace& where);

// Asks about one that was let go of. False: the user still wants to place it.
bool giveUpStory();

// As it survives a crash like that of an open editor.
const std::optional<SavedStory>& savedWaitingStory();
void forgetSavedStory();

}  // namespace fv
