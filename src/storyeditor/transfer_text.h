// The form in which a story crosses between the program and the editor, and in which unsaved writing is kept.
//
// A code is a record between the signs 29 and 30. A block begins with one that names it, `b"Style" page,number`, and
// its other leading codes up to `e`; then letters, with a code wherever their look changes, and a paragraph end at the
// last. `e` between letters sets all codes back to the leading ones.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "storyeditor/story_text.h"

namespace fv::storyeditor {

// Whatever is damaged is left out; a text without a block gives an empty one.
StoryText readStory(std::string_view text, std::shared_ptr<Looks> looks);

std::string headText(const Block& block, const Looks& looks);
std::string blockText(const Block& block, const Looks& looks);

// Where caret, selection and view stood.
struct EditPlaces {
  Place caret;
  Place anchor;  // where the selection began; the caret's when there is none
  int top = 0;   // pixels
};
// Blocks with the kind of each (0 as it came, 1 changed, 2 new), then the heads of those that are gone.
std::string stateText(const StoryText& story, const EditPlaces& places, const std::vector<std::string>& given);
struct SavedStory {
  StoryText story;
  EditPlaces places;
  std::vector<std::string> gone;  // heads of deleted blocks
};
SavedStory readState(std::string_view text, std::shared_ptr<Looks> looks);

}  // namespace fv::storyeditor
