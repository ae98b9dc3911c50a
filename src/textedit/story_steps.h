// From text object to text object of a story, as a reader goes; pages are turned as needed.
#pragma once

#include <string>

#include "text/text_state.h"

namespace fv {

enum class StoryStep { ShowsPage, StaysOnPage };
// The state reads the next text object of the story. None, and nothing changed, behind the last one.
PageObject* StateToNextFrame(TextState& state, StoryStep step = StoryStep::StaysOnPage);

// Letters of stories. Replaces the word at the state's cursor, also where it goes on in the next text object. False
// when the text has no room.
bool ReplaceWordAcrossFrames(TextState& state, std::string before, std::string after);

}  // namespace fv
