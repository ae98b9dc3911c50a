// From text object to text object of a story, as a reader goes.
#pragma once

#include <string>

#include "text/stories/text_state.h"

namespace fv {

// The text takes the user along. A page that he turns himself ends what can be taken back; this one goes on with it.
bool turnPage(PageNumber page);
// Shows the page of a text. The text as it stands there; none when the page cannot be read, or no frame shows the text.
PageObject* turnToText(PageObject* text);
PageObject* turnToBox(FramePageId frame);

// Before a text object goes out of its story: its column begins with the one behind it then, which is to be placed.
void passColumnOn(PageObject* text);

}  // namespace fv
