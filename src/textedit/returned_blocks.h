// A story comes back from the story editor: only what was changed there is changed in its frames.
#pragma once

#include <string>
#include <vector>

#include "textedit/story_transfer.h"
#include "textedit/text_import.h"

namespace fv {

struct BackBlock {
  enum State { Unchanged, Changed, New, Deleted } state = Unchanged;
  std::string text;
};

// As one undo step. How many blocks could not be read; those keep their former text.
int takeStoryBack(const GivenStory& given, const std::vector<BackBlock>& blocks);

// A story that was written without a place on the page.
bool placeNewStory(const std::vector<BackBlock>& blocks, const ImportPlace& place);

}  // namespace fv
