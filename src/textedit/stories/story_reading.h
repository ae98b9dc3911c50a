// Blocks as the story editor gives them back (story_transfer.h), as words of a story.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "model/objects/objects.h"
#include "model/stories/story_words.h"

namespace fv {

struct ReadBlock {
  std::string style;             // UTF-8; empty: none
  ObjectId text;                 // as which it was given
  std::vector<StoryWord> words;  // from the story's first code to its last; fields are empty
};
std::optional<ReadBlock> readBlock(std::string_view text);  // none: damaged

// What codes set, in the same form, for whoever shows them.
std::vector<StoryWord> wordsOfCodes(std::string_view codes);

}  // namespace fv
