// Fields of the user's address list name a column by its number, and each list has its own order. What they show is its
// name, so they find their column in any list.
#pragma once

#include <string>

#include "model/stories/story_words.h"

namespace fv {

std::string shownName(const std::string& column);  // "<Name>"

// The column, in the list that is open, of the field that stands there. Fields of other lists have their own number.
int fieldNumber(const StoryWords& words, int place);
// Columns that the list lacks have numbers, too, as long as the program runs. None for one that it has.
const std::string* lostColumn(int list, int number);

}  // namespace fv
