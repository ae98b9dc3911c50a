// A block gets other words, and only its parts in which they differ are written: all else keeps its lines and places.
#pragma once

#include <span>

#include "model/objects/objects.h"
#include "model/stories/story_words.h"

namespace fv {

// The words are those of the whole block, whose first part this is, from the story's first code to its last; fields are
// empty. False when the block is to be written as a whole, since its leading codes are others or one text object cannot
// hold what changed.
bool changeParts(PageObject* head, std::span<const StoryWord> words);

// Links of letters that came from elsewhere get records of their own, so that neither place can take them away.
void ownLinks(std::span<StoryWord> words, const StoryWords& before);

}  // namespace fv
