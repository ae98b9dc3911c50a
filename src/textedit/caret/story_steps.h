// From text object to text object of a story, as a reader goes.
#pragma once

#include <vector>

#include "text/stories/text_state.h"

namespace fv {

// The text takes the user along. A page that he turns himself ends what can be taken back; this one goes on with it.
bool turnPage(PageNumber page);
// Shows the page of a text. The text as it stands there; none when the page cannot be read, or the text is left over.
PageObject* turnToText(PageObject* text);

bool isLeftOver(const PageObject* text);  // no frame has room for it
// The first text of a frame's story, or the last one that has room.
enum class StoryEnd { First, Last };
PageObject* outermostText(FramePageId frame, StoryEnd end);
std::vector<PageObject*> storyInView(FramePageId frame);  // its texts on the pages in view

// Before a text object goes out of its story: its column begins with the one behind it then, which is to be placed.
void passColumnOn(PageObject* text);

}  // namespace fv
