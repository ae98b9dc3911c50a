// A story comes back from the story editor: only what was changed there is changed in its frames.
#pragma once

#include <vector>

#include "storyeditor/story_editor.h"
#include "textedit/stories/story_transfer.h"
#include "textedit/stories/text_import.h"

namespace fv {

// As one undo step. How many blocks could not be read; those keep their former text.
int takeStoryBack(const GivenStory& given, const std::vector<ReturnedBlock>& blocks);

// A story that was written without a place on the page.
bool placeNewStory(const std::vector<ReturnedBlock>& blocks, const ImportPlace& place);

}  // namespace fv
