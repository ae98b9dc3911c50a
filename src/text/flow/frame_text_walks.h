// From text object to text object of a story.
#pragma once

#include "model/frames/frame_pages.h"

namespace fv {

// The neighbours in text order, wherever they are; the overflow is last. Pages are loaded as needed.
PageObject* textBefore(PageObject* text);
PageObject* textBehind(PageObject* text);
PageObject* lastTextOfStory(Publication& publication, FramePageId page);

bool hasNumbers(const PageObject* text);  // of lists

// After a text was read from a file: where the numbers of its first paragraph go on. Texts that a placement has passed
// know it.
void continueNumbers(PageObject* text);

enum class StoryWalk {
  LastPart = 0,  // of the block
  FirstPart = 1,
  FirstOfStory = 4,
};
// On the text object's frame page; across frames from the whole chain, whose pages are made current.
PageObject* StoryFrameWalk(PageObject* text, StoryWalk where, bool acrossFrames = false);

}  // namespace fv
