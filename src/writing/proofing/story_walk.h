// All stories of the publication, one after the other in the story editor.
#pragma once

#include "model/types.h"

namespace fv {

// On the page, a text with letters. The caret alone may stand in one without, which goes when the caret does.
bool isStoryAtHand();
// A text of that story, else of the first one from the page shown on. None: the publication has no text, and the user
// was told.
ObjectId firstStory();

// From the story in the editor on, in the order of the pages; behind the last page from the first one.
void beginStoryWalk();
bool editNextStory();  // false: all were visited

}  // namespace fv
