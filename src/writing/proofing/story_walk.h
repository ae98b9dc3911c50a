// All stories of the publication, one after the other in the story editor.
#pragma once

#include "model/types.h"

namespace fv {

// A text of the story at hand, else of the first one. None: the publication has no text, and the user was told.
ObjectId firstStory();

// From the story in the editor on, in the order of the pages; behind the last page from the first one.
void beginStoryWalk();
bool editNextStory();  // false: all were visited

}  // namespace fv
