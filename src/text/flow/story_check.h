// Whether a story stands as it should, for those who test what may have moved it.
#pragma once

#include "model/stories/story_words.h"
#include "model/types.h"

namespace fv {

struct Publication;

// What is wrong with a placed story.
enum class FlowFault {
  None = 0,
  PartAlone = 2,      // a part does not follow the one before it
  LinesDoNotFit = 3,  // or the next line would
  ColumnStart = 4,
  Partition = 5,  // a fresh placement gives other text objects
  Overflow = 6,
  TextSize = 7,
};
FlowFault CheckStoryFlow(Publication& publication, ChainKey chain);

// Of the words of a text those that stay the same wherever it is placed and whatever page is shown.
StoryWords comparable(StoryWords words);

}  // namespace fv
