// Links on words. One that goes on in the next column has a record in each text object; here it is one link.
#pragma once

#include <cstdint>
#include <vector>

#include "model/types.h"

namespace fv {

class EditStep;
struct HyperlinkRecord;
struct PageObject;

// What one text object has of it: from the code that begins it to the one that ends it.
struct LinkedWords {
  ObjectId text;
  PageNumber page;
  std::int32_t first = 0;
  std::int32_t end = 0;
  std::uint16_t link = 0;
};
using StoryLink = std::vector<LinkedWords>;  // in text order

std::vector<StoryLink> linksBeginningIn(PageObject& text);

// The link that the caret or the selection touches, or the first one of a text selected as a whole; it becomes the
// selection. Empty: there is none.
StoryLink FindTextHyperlink();
void selectLink(const StoryLink& link);  // on the page shown

// False when the words have no room for it, or there is no letter among them: the step is to be taken back.
bool LinkSelectedText(EditStep& step, const HyperlinkRecord& link);
// Of one link or several.
void UnlinkText(EditStep& step, StoryLink words);

}  // namespace fv
